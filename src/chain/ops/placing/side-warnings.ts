import { lotSideConflicts, lotSideWords } from "../../model/places/lot-sides";
import type { ChainDoc, Issue } from "../../types";

/** Deeds of a lot whose words put their land across the street from where the lot is recorded to lie. */
export function sideWarnings(doc: ChainDoc, lot: string): Issue[] {
  return lotSideConflicts(doc, lot).map((conflict) => ({
    level: "warning",
    ref: `event ${conflict.event}`,
    message: `${lotSideWords(conflict, lot)}: move it to the lot its words describe, or rule it out (meetings --rule-out --lot ${lot} --held-by ${conflict.event}).`,
  }));
}
