import { counted, fetchedAtRest, messageOf } from "../../base";
import type { ChainDoc, ChangeFields } from "../../chain/types";
import { gone } from "../differences/refusals";
import type { Applied, ApplyOptions, ChainEditDeps, EditorCore } from "../types";
import { createHistoryCopies, readRevision } from "./history-copies";
import { OUTSIDE, reasonAgainst, STILL_SAVING } from "./reasons";
import { createSaving, OTHER_PROJECT } from "./save";
import { createSteps } from "./steps";

/** Changes the open chain of title by hand: one change at a time, each saved, and each with its step for Undo. */
export function createEditor(deps: ChainEditDeps): EditorCore {
  const copies = createHistoryCopies(deps.api);
  const saving = createSaving(deps, copies, forget);
  const changing = fetchedAtRest(() => import("./change"));
  const undoing = fetchedAtRest(() => import("./undo"));
  let steps = createSteps();
  let busy = false;

  const pathNow = () => deps.current()?.path ?? null;
  const warn = (message: string) => void deps.toast(message, true);

  function guard(): boolean {
    const reason = reasonAgainst(deps);
    if (reason) warn(reason);
    return !reason;
  }

  /** From its first look to its end, the user's answer included. */
  async function alone<T>(work: () => Promise<T>): Promise<T> {
    busy = true;
    try {
      return await work();
    } finally {
      busy = false;
    }
  }

  async function apply(op: string, fields: ChangeFields, options: ApplyOptions = {}): Promise<Applied> {
    const reason = reasonAgainst(deps);
    if (reason) throw new Error(reason);
    const path = options.path ?? pathNow()!;
    if (!saving.isOpen(path)) throw new Error(OTHER_PROJECT);
    if (busy) throw new Error(STILL_SAVING);
    return alone(async () => {
      const { makeChange } = await changing();
      const made = await makeChange({ deps, saving }, op, fields, { ...options, path });
      if (!made.unchanged && saving.isOpen(path)) steps.made(options.label || made.summary, made.madeOn, made.doc);
      return made;
    });
  }

  async function run(op: string, fields: ChangeFields, options: ApplyOptions = {}): Promise<Applied | null> {
    try {
      const made = await apply(op, fields, options);
      deps.toast(said(made, options));
      return made;
    } catch (error) {
      warn(gone(messageOf(error)));
      return null;
    }
  }

  async function step(which: "undo" | "redo"): Promise<void> {
    if (!steps[which].length || !guard()) return;
    if (busy) return warn(STILL_SAVING);
    try {
      await alone(async () => (await undoing()).goBack(which, steps, { deps, saving, forget }));
    } catch (error) {
      warn(messageOf(error)); // its code couldn't be fetched
    }
  }

  async function revertTo(rev: number, seen?: number | null): Promise<Applied | null> {
    if (!guard()) return null;
    const refusal = (doc: ChainDoc) => (Number.isInteger(seen) && (doc.rev ?? 0) !== seen ? LIST_IS_OLD : null);
    const { path, doc } = deps.current()!;
    const refused = refusal(doc!);
    if (refused) {
      warn(refused);
      return null;
    }
    try {
      const to = await readRevision(deps.api, path!, doc!, rev);
      const summary = `Went back to rev ${rev}`;
      return run("revert", { to, summary }, { path, label: `Go back to rev ${rev}`, refusal });
    } catch (error) {
      warn(`Couldn't go back to rev ${rev}: ${messageOf(error)}`);
      return null;
    }
  }

  function forget(): void {
    steps = createSteps();
    copies.forget();
  }

  return {
    can: () => reasonAgainst(deps) === null,
    whyNot: () => reasonAgainst(deps) ?? OUTSIDE,
    guard,
    apply,
    run,
    said,
    undo: () => step("undo"),
    redo: () => step("redo"),
    forget,
    revertTo,
    get busy() {
      return busy;
    },
    get path() {
      return pathNow();
    },
    get undoLabel() {
      return steps.undo.at(-1)?.label ?? "";
    },
    get redoLabel() {
      return steps.redo.at(-1)?.label ?? "";
    },
    get undoAt() {
      return steps.undo.at(-1)?.at ?? 0;
    },
    get redoAt() {
      return steps.redo.at(-1)?.at ?? 0;
    },
  };
}

const LIST_IS_OLD =
  "The chain of title changed since this list was opened (Merro, or another window), so nothing was changed. Open it again to go back.";

function said({ summary, newWarnings }: Applied, { done }: ApplyOptions = {}): string {
  const [first, ...more] = newWarnings.filter(({ message }) => !/unreviewed/i.test(message));
  const words = done || summary;
  return first ? `${words} (${counted(more.length + 1, "warning")}: ${first.message})` : words;
}
