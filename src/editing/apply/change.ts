import { messageOf } from "../../base";
import { Chain, loadChainEditing } from "../../chain";
import type { ChainDoc, Change, ChangeFields, Issue, Operation } from "../../chain/types";
import { changesSince } from "../differences/changes-since";
import { type Look, lookOf, withLook } from "../differences/look";
import type { Applied, ApplyOptions, ChainEditDeps } from "../types";
import { askAgain, takeNow } from "./ask-again";
import { OTHER_PROJECT, type Saving } from "./save";

/** How often a change is made again on a chain that somebody else changed. */
const AGAIN = 3;

const CONFLICT =
  "The chain of title changed since it was opened (Merro, or another window), so nothing was saved. It has been reloaded: please try again.";

/**
 * Makes one operation on the chain as it is now and saves it. Where somebody else saved first, it is made again on what
 * they wrote; the user is asked where that touches what the change names.
 */
export async function makeChange(
  { deps, saving }: { deps: ChainEditDeps; saving: Saving },
  op: string,
  given: ChangeFields,
  { saw, path, refusal, fieldsOn }: ApplyOptions & { path: string },
): Promise<Applied> {
  await loadChainEditing();
  const shown = () => {
    const { doc } = deps.current() ?? {};
    if (!saving.isOpen(path) || !doc) throw new Error(OTHER_PROJECT);
    return doc;
  };
  let fields = given;
  let look: Look | null = saw ? lookOf(op, fields, saw) : null;
  const what = [op, given];
  const before = await saving.arrived(path, what, saw ?? shown());
  if (before) return before;
  await saving.catchUp();

  for (let attempt = 0; ; attempt++) {
    const doc = shown();
    const refused = refusal?.(doc);
    if (refused) throw new Error(refused);
    look ??= lookOf(op, fields, doc);
    const since = changesSince(op, fields, look, doc);
    if (since.gone !== null) throw new Error(since.gone);
    if (since.changes.length) {
      if (!(await askAgain(since.changes))) throw new Error(since.changes[0]!.msg);
      shown();
      fields = takeNow(op, fields, since.changes);
      look = lookOf(op, fields, doc);
      continue;
    }
    const now = fieldsOn?.(doc) ?? fields;
    const change = operate(op, { ...withLook(op, now, look), by: "user" }, doc, attempt > 0);
    const made = { ...change, newWarnings: newWarnings(deps, doc, change), madeOn: doc };
    if (change.unchanged || (await saving.save(path, made, what))) return made;
    if (attempt >= AGAIN) throw new Error(CONFLICT);
  }
}

function operate(op: string, fields: ChangeFields, doc: ChainDoc, isLater: boolean): Change {
  const operation = (Chain.ops as Record<string, Operation | undefined>)[op];
  if (!operation) throw new Error(`The chain of title has no operation "${op}".`);
  try {
    return operation(doc, fields);
  } catch (error) {
    if (!isLater) throw error;
    throw new Error(
      `Merro changed the chain of title while you were working, and your change no longer fits it (${messageOf(error)}). The chain has been reloaded: look it over, then make the change again.`,
    );
  }
}

/** A chain has many warnings; the user is told those of this change. */
function newWarnings(deps: ChainEditDeps, before: ChainDoc, { warnings }: Change): Issue[] {
  const graph = deps.current()?.graph; // it holds what building it found
  const issues = graph?.doc === before ? graph.issues : Chain.validate(before).issues;
  const keyOf = ({ ref, message }: Issue) => JSON.stringify([ref ?? "", message]);
  const known = new Set(issues.filter(({ level }) => level === "warning").map(keyOf));
  return warnings.filter((warning) => !known.has(keyOf(warning)));
}
