import type { ItemList } from "../../frame/types";
import type { ContextInfo, SheetContext } from "../../views/types";

/** The Edit menu and the right-click menus of the chain's windows. Null where an edition changes nothing. */
export interface EditMenu {
  editItems(): ItemList;
  editContext(at: ContextInfo | SheetContext): void;
}
