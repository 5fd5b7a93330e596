import { counted, h } from "../../base";
import type { MenuSlider } from "../menus/slider";
import type { DialogHandle } from "./dialog";
import { cls, ui } from "./pieces";
import { type SectionedWindow, sectioned } from "./sectioned";

/** The app's settings as rows. Each control gives its value to the app at once and reads it back from there. */
export interface SettingsSection {
  id: string;
  label: string;
  intro?: Words;
  /** The data of a path on a 24 by 24 square. */
  icon?: string;
  groups: readonly (SettingsGroup | null | undefined | false)[];
}

export interface SettingsGroup {
  title: string;
  rows: readonly (SettingsRow | null | undefined | false)[];
}

export interface SettingsRow {
  id: string;
  title: string;
  desc?: Words;
  /** Kept on this device alone, or on the firm's server for everybody. */
  scope?: "device" | "firm";
  /** More words the search finds the row by. */
  keywords?: readonly string[];
  control?: SettingsControl;
  buttons?: readonly SettingsButton[];
}

export type SettingsControl =
  | { type: "switch"; get(): boolean; set(on: boolean): void }
  | { type: "seg"; options: readonly { value: string; label: string }[]; get(): unknown; set(value: string): void }
  | SettingsSlider
  | { type: "value"; text: Words };

export interface SettingsSlider extends MenuSlider {
  type: "slider";
}

export interface SettingsButton {
  label: string;
  run(ctx: ButtonContext): unknown;
  enabled?(): boolean;
  hidden?(): boolean;
}

export interface ButtonContext {
  status(text: string, isErr?: boolean): void;
  busy(on: boolean, text?: string): void;
  refresh(): void;
  close(): void;
}

export interface SettingsOptions {
  sections: readonly SettingsSection[];
  start?: string;
  onSection?(id: string): void;
  onClose?(): void;
}

export type SettingsWindow = DialogHandle & {
  show(id?: string): void;
  section(): string | undefined;
  /** Every row shown reads its value and words again. */
  refresh(): void;
};

type Words = string | (() => string);
type KeptGroup = { title: string; rows: SettingsRow[] };
type Kept = Omit<SettingsSection, "groups"> & { groups: KeptGroup[] };

const SCOPES = {
  device: { name: "Device", tone: "scope device", rest: " are kept on this device only." },
  firm: {
    name: "Firm",
    tone: "scope firm",
    rest: " are kept on your firm's Corvane server, for everyone who uses it.",
  },
};

const say = (words: Words | undefined): string => (typeof words === "function" ? words() : (words ?? ""));

/** Words whose source went away are none. */
function sayIfKnown(words: Words | undefined): string {
  try {
    return say(words);
  } catch {
    return "";
  }
}

function open(options: SettingsOptions): SettingsWindow {
  const sections = used(options.sections);
  let painters: (() => void)[] = [];

  const w: SectionedWindow = sectioned({
    title: "Settings",
    cls: "set-win",
    alias: "set",
    search: "Search settings",
    sections,
    start: options.start,
    onSection: options.onSection,
    onClose: () => options.onClose?.(),
    show(id) {
      painters = [];
      const section = sections.find((entry) => entry.id === id)!;
      w.head(section.label, sayIfKnown(section.intro));
      w.content.append(...section.groups.map(({ title, rows }) => ui.group(title, rows.map(draw), "set")));
    },
    find(query) {
      painters = [];
      const typed = query.trim();
      w.head("Search", `Settings that match "${typed}".`);
      const found = matching(sections, typed);
      const count = found.reduce((sum, { rows }) => sum + rows.length, 0);
      w.content.append(...found.map(({ title, rows }) => ui.group(title, rows.map(draw), "set")));
      if (!count) w.content.append(h("p", { class: cls("none", "set"), text: `No settings match "${typed}".` }));
      w.found(count ? `${counted(count, "setting matches", "settings match")}.` : "No settings match.");
    },
  });

  function refresh(): void {
    for (const paint of painters) paint();
  }

  /** Runs it now and at every refresh. */
  function painted(paint: () => void): void {
    const safely = () => {
      try {
        paint();
      } catch {
        // What the row shows went away; it keeps its last words, and the others go on.
      }
    };
    painters.push(safely);
    safely();
  }

  function draw(row: SettingsRow): HTMLElement {
    const { id, title, desc, scope } = row;
    const line = desc === undefined ? null : h("p", { class: cls("desc", "set") });
    if (line)
      painted(() => {
        line.textContent = say(desc);
        line.hidden = !line.textContent;
      });
    const status = row.buttons?.length ? h("p", { class: cls("status", "set"), role: "status" }) : null;
    const buttons = row.buttons?.length ? buttonsOf(row, status!) : [];
    const rowEl = ui.row({
      id,
      title,
      chips: scope ? [{ text: SCOPES[scope].name, tone: SCOPES[scope].tone }] : [],
      desc: line,
      buttons,
      control: row.control ? controlOf(row.control) : null,
      alias: "set",
    });
    if (status) rowEl.textEl.append(status);
    return rowEl;
  }

  function buttonsOf(row: SettingsRow, status: HTMLElement): HTMLElement[] {
    let busy = false;
    const context: ButtonContext = {
      status(text, isErr = false) {
        status.textContent = text;
        status.classList.toggle("err", isErr);
      },
      busy(on, text) {
        busy = on;
        status.closest(".ui-row")?.classList.toggle("busy", on);
        if (text !== undefined) context.status(text);
        for (const paint of own) paint();
      },
      refresh,
      close: () => w.d.close(),
    };
    const own: (() => void)[] = [];
    return row.buttons!.map(({ label, run, enabled, hidden }) => {
      const button = ui.button(label, async () => {
        if (enabled && !enabled()) return;
        await run(context);
        refresh();
      });
      const paint = () => {
        button.disabled = busy || !(enabled?.() ?? true);
        button.hidden = hidden?.() ?? false;
      };
      own.push(paint);
      painted(paint);
      return button;
    });
  }

  function controlOf(control: SettingsControl): HTMLElement {
    if (control.type === "value") {
      const value = h("span", { class: cls("value", "set") });
      painted(() => {
        value.textContent = say(control.text);
      });
      return value;
    }
    if (control.type === "slider") return sliderOf(control, painted);
    if (control.type === "switch") {
      const toggle = ui.toggle("set");
      const paint = () => toggle.setAttribute("aria-checked", String(!!control.get()));
      painted(paint);
      toggle.addEventListener("click", () => {
        control.set(!control.get());
        paint();
        refresh();
      });
      return toggle;
    }
    const choice = ui.seg(control.options, "set");
    const buttons = [...choice.querySelectorAll<HTMLElement>("[data-value]")];
    painted(() => {
      const now = String(control.get());
      for (const button of buttons) button.setAttribute("aria-pressed", String(button.dataset.value === now));
    });
    choice.addEventListener("click", (event) => {
      const chosen = buttons.find((button) => button.contains(event.target as Node));
      if (!chosen) return;
      control.set(chosen.dataset.value!);
      refresh();
    });
    return choice;
  }

  // Back from a window that a row opened: what it changed shows at once.
  w.d.el.addEventListener("focusin", ({ relatedTarget }) => {
    if (!w.d.el.contains(relatedTarget as Node | null)) refresh();
  });
  w.foot.append(...legend(sections));
  w.show(w.section());
  return Object.assign(w.d, {
    show(id?: string) {
      w.clearSearch();
      w.show(id);
    },
    section: w.section,
    refresh,
  });
}

/** Without the rows, groups and sections that this copy of the app doesn't have. */
function used(sections: readonly SettingsSection[]): Kept[] {
  return sections
    .map((section) => {
      const groups = section.groups
        .filter((group) => !!group)
        .map((group) => ({ ...group, rows: group.rows.filter((row) => !!row) }))
        .filter(({ rows }) => rows.length);
      return { ...section, groups };
    })
    .filter(({ groups }) => groups.length);
}

function sliderOf(control: SettingsSlider, painted: (paint: () => void) => void): HTMLElement {
  const { min, max, step, onRelease } = control;
  const range = h("input", { type: "range", min, max, step });
  const words = h("span", { class: cls("slider-v", "set"), "aria-hidden": "true" });
  const show = (value: number) => {
    if (Number(range.value) !== value) range.value = String(value);
    words.textContent = control.text(value);
    range.setAttribute("aria-valuetext", words.textContent);
  };
  painted(() => show(control.get()));
  range.addEventListener("input", () => {
    const value = Number(range.value);
    if (!onRelease) control.set(value);
    show(value);
  });
  range.addEventListener("change", () => {
    control.set(Number(range.value));
    show(control.get());
  });
  return h("div", { class: cls("slider", "set") }, range, words);
}

function legend(sections: readonly Kept[]): HTMLElement[] {
  const rows = sections.flatMap(({ groups }) => groups.flatMap((group) => group.rows));
  const parts = (["device", "firm"] as const)
    .filter((scope) => rows.some((row) => row.scope === scope))
    .flatMap((scope, place) => {
      const { name, rest } = SCOPES[scope];
      return [`${place ? " " : ""}Settings marked `, h("b", { text: name }), rest];
    });
  return parts.length ? [h("p", { class: cls("legend", "set") }, ...parts)] : [];
}

/** A row matches when each typed word begins one of its words. */
export function matching(sections: readonly SettingsSection[], typed: string): KeptGroup[] {
  const wanted = wordsOf(typed);
  return used(sections).flatMap((section) =>
    section.groups
      .map((group) => {
        const rows = group.rows.filter((row) => {
          const words = wordsOf(textOf(section, group, row));
          return wanted.every((start) => words.some((word) => word.startsWith(start)));
        });
        return { title: `${section.label} · ${group.title}`, rows };
      })
      .filter(({ rows }) => rows.length),
  );
}

const wordsOf = (text: string): string[] =>
  text
    .toLowerCase()
    .split(/[^a-z0-9']+/)
    .filter(Boolean);

function textOf(section: Kept, group: KeptGroup, row: SettingsRow): string {
  const options = row.control?.type === "seg" ? row.control.options : [];
  const labels = [...options, ...(row.buttons ?? [])].map(({ label }) => label);
  return [section.label, group.title, row.title, sayIfKnown(row.desc), ...(row.keywords ?? []), ...labels].join(" ");
}

export const CorvaneSettings = { open };
