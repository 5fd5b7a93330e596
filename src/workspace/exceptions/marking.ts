import { messageOf } from "../../base";
import { Chain } from "../../chain";
import type { ChainDoc } from "../../chain/types";
import { Dialogs } from "../../frame";
import type { Later, Workspace } from "../types";
import { alsoElsewhere, alsoHere, deedOf, type ExceptionRow } from "./words";

/** The list as it was drawn, with the chain that it was drawn beside. Every button of the drawing acts on this. */
export interface SeenList {
  doc: ChainDoc | null;
  path: string | null;
  rows: readonly ExceptionRow[];
}

const OUT_OF_DATE = "The list is out of date, so nothing was marked: it has been read again.";
const QUOTED = 160;

type Needs = Pick<Workspace, "chain" | "toast">;

/**
 * Has the owner say that a clause leaves no land out, or, `again`, take that back. Answers "stale" where another
 * project is open by now, and "cancelled" where they thought better of it.
 */
export async function markException(
  { chain, toast }: Needs,
  later: Later<"editors">,
  { doc: saw, path, rows }: SeenList,
  row: ExceptionRow,
  again: boolean,
): Promise<"stale" | "cancelled" | "done"> {
  if (!saw || path !== chain.path) {
    toast(OUT_OF_DATE, true);
    return "stale";
  }
  const answer = again ? { why: "", also: [] } : await askWhy(rows, row);
  if (!answer) return "cancelled";
  const { event, key, words, kind } = row;
  const label = again ? "Mark as an exception again" : "Not an exception";
  try {
    await later().editors!.chain.apply(
      "notException",
      { event, key, words, kind, again, ...answer },
      { path, saw, label },
    );
    toast(again ? "It is read as an exception again." : markedIn(answer.also.length + 1));
  } catch (error) {
    toast(`Couldn't save it: ${messageOf(error)}`, true);
  }
  return "done";
}

const markedIn = (deeds: number): string =>
  `Marked as no exception${deeds > 1 ? ` in ${deeds} deeds` : ""}. The report gives your reason.`;

/** The same words often stand in every deed of a lot: one answer serves them all. */
async function askWhy(rows: readonly ExceptionRow[], row: ExceptionRow) {
  const { same, other } = Chain.sameClauseByLot(rows as never, row as never);
  const here = { label: alsoHere(same), checked: true };
  const elsewhere = { label: alsoElsewhere(other), checked: false };
  const why = await Dialogs.prompt({
    title: "Not an exception",
    label: "Why does this leave no land out of the grant?",
    maxLength: 400,
    ok: "Mark as Not an Exception",
    hint: `"${row.words.slice(0, QUOTED)}" (${deedOf(row)}). Your reason goes in the report: "You marked this as no exception: …"`,
    checks: [...(same.length ? [here] : []), ...(other.length ? [elsewhere] : [])],
  });
  if (!why) return null;
  return { why, also: [...(here.checked ? same : []), ...(elsewhere.checked ? other : [])] };
}
