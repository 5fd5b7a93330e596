import { isRecord } from "../../base";
import type { ChainGraph, SideNote } from "../types";
import { parseDate } from "./dates";
import { isId } from "./document";
import { entriesIn, type Report } from "./issues";
import { textOf } from "./text";

/** Side notes stand beside the chain: what is wrong with one leaves it out at most. */
export function admitSideNotes(graph: ChainGraph, { warning }: Report): void {
  const noList = '"asides" should be a list; it is ignored.';
  const asides = entriesIn(graph.doc.asides, warning, null, noList) as readonly SideNote[];
  const used = new Set<unknown>();
  for (const [index, aside] of asides.entries()) {
    const id = isRecord(aside) ? aside.id : null;
    const ref = `side note ${typeof id === "string" && id ? id : index + 1}`;
    if (!isId(id)) warning(ref, "A side note needs an id (letters, digits, - or _); it is ignored.");
    else if (used.has(id) || graph.events.has(id)) warning(ref, "Its id is used twice; it is ignored.");
    else {
      for (const doubt of doubtsOf(graph, aside)) warning(ref, doubt);
      used.add(id);
      graph.asides.push(aside);
    }
  }
}

function doubtsOf(graph: ChainGraph, { about, date, documents }: SideNote): string[] {
  const doubts: string[] = [];
  if (!about) doubts.push(`It doesn't say which deed or lot it is about ("about").`);
  else if (!graph.events.has(about) && !graph.lines.has(about)) {
    doubts.push(`It is about "${textOf(about)}", which the chain doesn't have.`);
  }
  if ((date ?? "") !== "" && !parseDate(date))
    doubts.push(`Date "${textOf(date)}" must be YYYY, YYYY-MM or YYYY-MM-DD.`);
  if ((documents ?? null) !== null && !Array.isArray(documents)) doubts.push('"documents" should be a list.');
  return doubts;
}
