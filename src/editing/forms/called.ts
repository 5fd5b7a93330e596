import { Chain } from "../../chain";
import type { ChainDoc } from "../../chain/types";
import { lotIn, lotName } from "../differences/look";

/** "lot 7", within a sentence: whoever reads what was done knows no ids. */
export function lotCalled(doc: ChainDoc, id: string): string {
  const lot = lotIn(doc, id);
  return Chain.lotTitle(lot ? lotName(lot) : id, true);
}
