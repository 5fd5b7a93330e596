/** Puts the chain back as it was. Going back is a change of its own, so nothing of the log is lost. */
import { isRecord } from "../../base";
import { formatOf } from "../model/document";
import { list, listingText, textOf } from "../model/text";
import type { ChainDoc, Change, ChangeOptions, FieldsOf } from "../types";
import { draft, finish, refuseNewerFormat, writerOf } from "./finish";
import { targetLines } from "./target";

export function revert(given: ChainDoc, fields: FieldsOf<"revert">, options?: ChangeOptions): Change {
  const { to: earlier, by } = fields;
  if (!isRecord(earlier) || !Array.isArray(earlier.lines) || !Array.isArray(earlier.events)) {
    throw new Error("revert needs the revision to go back to.");
  }
  refuseNewerFormat(given);
  const { rev } = given;
  const last = list(given.revisions).find((revision) => revision?.rev === rev);
  const taken = `rev ${rev ?? 0}${last ? ` (${last.summary})` : ""}`;
  if (writerOf(by) !== "user") keepTarget(given, earlier, taken, options);

  const doc = draft(earlier);
  doc.rev = rev ?? 0;
  doc.revisions = given.revisions ?? [];
  if (isOlder(doc.chain, given.chain)) doc.chain = given.chain;
  const op = textOf(fields.op) || "undo";
  const undid = op === "undo" && rev !== undefined ? { undid: rev } : {};
  return finish(doc, op, textOf(fields.summary) || `Reverted ${taken}`, by, undid);
}

/** The target is the owner's: nobody else moves it, not even by taking a change back. */
function keepTarget(given: ChainDoc, earlier: ChainDoc, taken: string, options: ChangeOptions | undefined): void {
  const [now, then] = [wordsOfTarget(given), wordsOfTarget(earlier)];
  if (!now || now === then || (then && sameLines(targetLines(given, options), targetLines(earlier, options)))) return;
  throw new Error(
    `Taking back ${taken} would ${then ? "move" : "clear"} the job's target lot, ${now}, which is the owner's to move (Edit › Target lot in Corvane). Leave it as it is.`,
  );
}

const wordsOfTarget = ({ target }: ChainDoc) => (typeof target === "string" ? listingText(target) : "");

const sameLines = (now: string[], then: string[]) =>
  now.length > 0 && JSON.stringify(now.toSorted()) === JSON.stringify(then.toSorted());

function isOlder(chain: unknown, than: unknown): boolean {
  const [one, other] = [formatOf(chain), formatOf(than)];
  if (!other) return false;
  return !one || one.major < other.major || (one.major === other.major && one.minor < other.minor);
}
