import { listOf, messageOf } from "../../base";
import { Chain, loadChainEditing } from "../../chain";
import type { ChainDoc, Change, Issue, OperationFields, OperationName, Operations } from "../../chain/types";
import { changesSince } from "../differences/changes-since";
import { lookOf, withLook } from "../differences/look";
import { OPERATIONS } from "../differences/operations";
import type { Applied, ApplyOptions, ChainEditDeps } from "../types";
import { askAgain, takeNow } from "./ask-again";
import { OTHER_PROJECT } from "./reasons";
import type { Saving } from "./save";
import type { OwnChange } from "./steps";

/** How often a change is made again on a chain that somebody else changed. */
const AGAIN = 3;

const CONFLICT =
  "The chain of title changed since it was opened (Merro, or another window), so nothing was saved. It has been reloaded: please try again.";

/** In what tells of others' changes, also of those that people made. */
const MERRO_DID = /\bMerro(?= (?:changed|renamed) )/;

const savedAfterAll = ({ summary }: Applied) =>
  `Your last change was saved after all, only its answer was lost: "${summary}". Save again only if this is to be there as well.`;

/**
 * Makes one operation on the chain as it is now and saves it. Where somebody else saved first, it is made again on what
 * they wrote; the user is asked where that touches what the change names.
 */
export async function makeChange<Name extends OperationName>(
  { deps, saving }: { deps: ChainEditDeps; saving: Saving },
  op: Name,
  given: OperationFields[Name],
  { saw, path, refusal, fieldsOn, own }: ApplyOptions<Name> & { path: string; own: readonly OwnChange[] },
): Promise<Applied> {
  const chain = await loadChainEditing();
  const ops: Operations = chain.ops;
  if (!OPERATIONS[op]) throw new Error(`The chain of title has no operation "${op}".`); // asked for by a host page
  const shown = () => {
    const { doc } = deps.current() ?? {};
    if (!saving.isOpen(path) || !doc) throw new Error(OTHER_PROJECT);
    return doc;
  };
  const byWhom = (words: string) => (deps.isAlone?.() ? words.replace(MERRO_DID, "Somebody else") : words);
  let fields = given;
  shown();
  await saving.catchUp();
  const seen = saw ?? shown();
  const what = [op, fieldsOn?.(seen) ?? given];
  const before = await saving.arrived(path, what, seen);
  if (before?.isSame) return before.made;
  if (before && OPERATIONS[op].isNew && listOf(before.what)[0] === op) throw new Error(savedAfterAll(before.made));
  let look = lookOf(op, fields, seen);
  // What the user did there is no news to them; what others did is.
  for (const { madeOn, doc } of before ? [...own, before.made] : own) {
    const since = changesSince(look, madeOn);
    if (since.gone === null && !since.changes.length) look = lookOf(op, fields, doc);
  }

  for (let attempt = 0; ; attempt++) {
    const doc = shown();
    const refused = refusal?.(doc);
    if (refused) throw new Error(refused);
    const since = changesSince(look, doc);
    if (since.gone !== null) throw new Error(byWhom(since.gone));
    if (since.changes.length) {
      if (!(await askAgain(since.changes, byWhom))) throw new Error(byWhom(since.changes[0]!.msg));
      shown();
      fields = takeNow(fields, since.changes);
      look = lookOf(op, fields, doc);
      continue;
    }
    const now = fieldsOn?.(doc) ?? fields;
    const change = operate(() => ops[op](doc, { ...withLook(now, look, chain), by: "user" }), attempt > 0 && byWhom);
    const made = { ...change, newWarnings: newWarnings(deps, doc, change), madeOn: doc };
    if (change.unchanged || (await saving.save(path, made, what))) return made;
    const stored = await saving.arrived(path, what, doc);
    if (stored?.isSame) return stored.made;
    if (attempt >= AGAIN) throw new Error(CONFLICT);
  }
}

/** `byWhom`: where the chain was changed since the first attempt. */
function operate(operation: () => Change, byWhom: false | ((words: string) => string)): Change {
  try {
    return operation();
  } catch (error) {
    if (!byWhom) throw error;
    throw new Error(
      byWhom(
        `Merro changed the chain of title while you were working, and your change no longer fits it (${messageOf(error)}). The chain has been reloaded: look it over, then make the change again.`,
      ),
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
