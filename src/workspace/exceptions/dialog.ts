import { h, messageOf } from "../../base";
import { Dialogs, newId } from "../../frame";
import type { ChainListener } from "../documents/chain-loading";
import type { Later, Workspace } from "../types";
import { markException, type SeenList } from "./marking";
import { deedOf, type ExceptionRow, kindOf, standingOf } from "./words";

/** What the firm's server answers. */
interface Answer {
  target?: string;
  target_name?: string;
  exceptions?: ExceptionRow[];
  encumbrances?: { event: string; deed?: string; words: string }[];
}

const CHANGED =
  "The chain of title changed while this was open (Merro, or another window), so the list was read again.";
const NONE =
  "No exception or reservation is recorded in this chain of title so far. The deeds may hold some all the same: look them over.";
const UNCONFIRMED =
  "The reviewer approved this without the deed's own words being found on its pages: check it against the deed.";

type Needs = Pick<Workspace, "storage" | "toast" | "project" | "chain" | "loading" | "selection" | "mode">;

/**
 * The land that the project's deeds keep out of their grants, and how each clause stands for the target lot. Those of the
 * instrument `focused` come first.
 */
export function exceptionsDialog(ws: Needs, later: Later<"editors">, focused: string | null): void {
  const { storage, toast, project, chain, loading, selection, mode } = ws;
  const listed = project.now;
  if (!chain.path || !listed) {
    toast("Open a project first.", true);
    return;
  }
  const query = `path=${encodeURIComponent(chain.path)}`;
  const target = h("p", { class: "hint" });
  const note = h("p", { class: "exceptions-note", role: "status", hidden: true });
  const list = h("div", { class: "exceptions-list" }, "Reading the chain of title…");
  const charges = h("div", { class: "exceptions-list" });
  let reads = 0; // a later read overtakes this one

  async function read(changed = false): Promise<void> {
    const mine = ++reads;
    try {
      const answer = await storage.apiJSON<Answer>(`chain/exceptions?${query}`);
      if (mine === reads) draw(answer, changed);
    } catch (error) {
      if (mine === reads) list.replaceChildren(`Couldn't read the exceptions: ${messageOf(error)}`);
    }
  }

  function draw(answer: Answer, changed: boolean): void {
    const { target: lot, target_name, exceptions: rows = [], encumbrances = [] } = answer;
    target.textContent = lot
      ? `Target lot: ${target_name || lot}. What is settled here is settled for it.`
      : "No target lot is set yet: Edit › Target lot… sets it.";
    note.hidden = !changed;
    note.textContent = changed ? CHANGED : "";
    const seen: SeenList = { doc: chain.doc, path: chain.path, rows };
    const isFocused = ({ event }: ExceptionRow) => event === focused;
    const ordered = [...rows.filter(isFocused), ...rows.filter((row) => !isFocused(row))];
    const page = list.ownerDocument;
    const pressed = (list.contains(page.activeElement) && page.activeElement?.id) || "";
    list.replaceChildren(...(rows.length ? ordered.map((row) => rowOf(row, seen)) : [NONE]));
    if (pressed) (page.getElementById(pressed) ?? dialog.foot.querySelector("button"))?.focus();
    charges.replaceChildren(...chargesOf(encumbrances));
  }

  function rowOf(row: ExceptionRow, seen: SeenList): HTMLElement {
    const { event, key, words, status, blocking, unconfirmed } = row;
    const isNone = status === "none";
    const label = isNone ? "Mark as an exception again" : "Not an Exception…";
    const button = Dialogs.ui.button(label, () => void mark(row, seen, isNone), { primary: !isNone && !!blocking });
    button.id = `exception-${event}-${key}`;
    const said = newId("exception-words-");
    button.setAttribute("aria-describedby", said); // every row has such a button
    if (!selection.canEdit()) {
      button.disabled = true;
      button.title = mode.edit ? "This project can't be changed here." : "Turn on View › Edit mode first.";
    }
    const names = ["exception", blocking && "blocking", event === focused && "focused"].filter(Boolean);
    return h(
      "section",
      { class: names.join(" ") },
      h("b", { text: `${kindOf(row)} · ${deedOf(row)}` }),
      h("blockquote", { id: said, text: words }),
      h("p", { text: standingOf(row) }),
      unconfirmed && status !== "open" && h("p", { class: "exceptions-note", text: UNCONFIRMED }),
      button,
    );
  }

  async function mark(row: ExceptionRow, seen: SeenList, again: boolean): Promise<void> {
    const answer = await markException(ws, later, seen, row, again);
    if (answer !== "cancelled") await read(answer === "stale");
  }

  // The owner's own mark saves and reloads the chain while it is being made, and reads the list itself.
  const listen: ChainListener = ({ path }, same) => {
    if (same && path === chain.path && !later().editors?.chain.busy) void read(true);
  };
  loading.listeners.add(listen);
  const dialog = Dialogs.open({
    title: "Exceptions",
    wide: true,
    body: h("div", { class: "exceptions" }, target, note, list, charges),
    actions: [{ label: "Close", primary: true }],
    until: listed.ended,
    onClose() {
      loading.listeners.delete(listen);
      if (listed.ended.aborted) toast("Another project was opened, so the list of exceptions was closed.");
      reads++;
    },
  });
  void read();
}

function chargesOf(charges: NonNullable<Answer["encumbrances"]>): HTMLElement[] {
  if (!charges.length) return [];
  return [
    h("h3", { class: "ui-h", text: "Charges the deeds name (not land left out)" }),
    ...charges.map((charge) =>
      h(
        "section",
        { class: "exception" },
        h("b", { text: `Encumbrance · ${deedOf(charge)}` }),
        h("blockquote", { text: charge.words }),
      ),
    ),
  ];
}
