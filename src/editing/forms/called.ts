/** Lots and instruments as people call them: whoever reads what was done knows no ids. */
import { Chain, typeOf } from "../../chain";
import type { ChainDoc, EventRecord } from "../../chain/types";
import { lotIn, lotName } from "../differences/look";

/** "Warranty deed of 1950-05-02", by the date that it bears. */
export function deedCalled(deed: Pick<EventRecord, "date" | "old_style" | "instrument" | "kind">): string {
  const type = typeOf(deed);
  return `${type.charAt(0).toUpperCase()}${type.slice(1)} of ${Chain.dateText(deed, "date")}`;
}

/** "lot 7", within a sentence. */
export function lotCalled(doc: ChainDoc, id: string): string {
  const lot = lotIn(doc, id);
  return Chain.lotTitle(lot ? lotName(lot) : id, true);
}
