import { h } from "../../base";
import { CorvaneKeys, CorvaneRealms, Dialogs } from "../../frame";
import type { ShortcutDef } from "../../frame/types";
import type { Workspace } from "../types";
import { MOUSE } from "./mouse";

const MODIFIERS = new Set(["Shift", "Control", "Alt", "Meta", "OS", "AltGraph", "CapsLock"]);

type Needs = Pick<Workspace, "edition" | "commands">;

/** Every key that does something here, each the user's own to change. */
export function shortcutsDialog(ws: Needs): void {
  const body = h("div", { class: "keys" });
  let stopWaiting = () => {};

  const dialog = Dialogs.open({
    title: "Keyboard shortcuts",
    wide: true,
    body,
    actions: [
      {
        label: "Reset All",
        run() {
          CorvaneKeys.resetAll();
          dialog.setStatus("Every shortcut is back to how Corvane comes.");
          return false;
        },
      },
      { label: "Close", primary: true },
    ],
    onClose() {
      stopWaiting();
      stopListening();
    },
  });
  const stopListening = CorvaneKeys.onChange(draw);

  function draw(): void {
    stopWaiting();
    const { scrollTop } = dialog.body;
    const shown = CorvaneKeys.list().filter((entry) => applies(ws, entry));
    const sections = [...new Set([...CorvaneKeys.SECTIONS, ...shown.map(({ section }) => section)])];
    body.replaceChildren(
      h("p", {
        class: "hint",
        text: "Click a shortcut to change it, then press the new keys. Your keys are kept on this computer.",
      }),
      ...sections.flatMap((section) => {
        const keys = shown.filter((entry) => entry.section === section).map(keyRow);
        const gestures = MOUSE.filter((one) => one.section === section && (ws.edition.EDITS || !one.edits));
        const mouse = gestures.map(({ gesture, does }) =>
          h("tr", {}, h("td", { text: gesture }), h("td", { text: does }), h("td")),
        );
        if (!keys.length && !mouse.length) return [];
        return [h("h3", { class: "ui-h", text: section }), h("table", {}, h("tbody", {}, ...keys, ...mouse))];
      }),
    );
    dialog.body.scrollTop = scrollTop;
  }

  function keyRow(entry: ShortcutDef): HTMLTableRowElement {
    const { id, what, keys } = entry;
    const usual = keys.map(CorvaneKeys.labelOf).join("  ");
    const change = h("button", {
      type: "button",
      class: "btn small key",
      title: `Change the shortcut for ${what}`,
      text: CorvaneKeys.label(id) || "None",
      onclick: () => wait(entry),
    });
    change.dataset.key = id;
    const reset = CorvaneKeys.changed(id) && Dialogs.ui.button("Reset", () => CorvaneKeys.reset(id));
    if (reset) reset.title = `Back to ${usual}`;
    return h("tr", {}, h("td", {}, change), h("td", { text: what }), h("td", {}, reset));
  }

  const buttonOf = (id: string) => body.querySelector<HTMLElement>(`[data-key="${CSS.escape(id)}"]`)!;

  function wait({ id, what }: ShortcutDef): void {
    draw();
    const button = buttonOf(id);
    button.textContent = "Press the keys…";
    button.classList.add("waiting");
    button.focus();
    dialog.setStatus(`Press the new shortcut for ${what}. Esc leaves it as it was.`);
    const waiting = new AbortController();
    const { signal } = waiting;
    stopWaiting = () => {
      stopWaiting = () => {};
      waiting.abort();
      dialog.setStatus();
    };
    const leave = () => {
      stopWaiting();
      draw();
    };
    button.addEventListener("blur", leave, { signal });
    // Before anything else hears the key, the dialog's own Esc and every shortcut included.
    const press = (event: KeyboardEvent) => {
      if (MODIFIERS.has(event.key)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      leave();
      if (event.key !== "Escape") take(id, CorvaneKeys.comboOf(event));
      else buttonOf(id).focus();
    };
    CorvaneRealms.win(button).addEventListener("keydown", press, { capture: true, signal });
  }

  function take(id: string, combo: string): void {
    const refusal = CorvaneKeys.refuse(combo, id);
    const others = CorvaneKeys.clashes(id, combo);
    if (others.length && !refusal) {
      offer(id, combo, others);
      return;
    }
    if (refusal) dialog.setStatus(refusal, true);
    else CorvaneKeys.set(id, combo);
    buttonOf(id)?.focus();
  }

  /** The keys are somebody else's: one button takes them over. */
  function offer(id: string, combo: string, others: readonly ShortcutDef[]): void {
    const here = CorvaneKeys.get(id)?.section;
    const named = others.map(({ what, section }) => (section === here ? what : `${what} (${section})`));
    const use = Dialogs.ui.button("Use Here", () => CorvaneKeys.set(id, combo), { primary: true });
    const words = `${CorvaneKeys.labelOf(combo)} is already ${new Intl.ListFormat("en").format(named)}. `;
    const cell = h("td", { colspan: 3 }, words, use, " ", Dialogs.ui.button("Cancel", draw));
    buttonOf(id)
      .closest("tr")!
      .after(h("tr", { class: "key-clash" }, cell));
    use.focus();
  }

  draw();
}

function applies({ edition, commands }: Needs, { id, edit, merro, browser, command, section }: ShortcutDef): boolean {
  if (edit && !edition.EDITS) return false;
  if ((merro || section === "Merro chat") && !edition.MERRO) return false;
  if ((browser || section === "Browser") && !edition.BROWSER) return false;
  const registered = commands.get(id);
  return !command || (!!registered && (!registered.enabled || id.startsWith("edit.") || commands.isEnabled(id)));
}
