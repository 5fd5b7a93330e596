import { browser } from "./browser";
import { chainView } from "./chain-view";
import { chat } from "./chat";
import { docViewer } from "./doc-viewer";
import { map } from "./map";
import { costs, spend, work, workers } from "./monitors";
import { titleFlow } from "./title-flow";

/**
 * Every window, by the name that the rest of the workspace calls it, in the order of the Window menu. Its commands, its
 * menu entries, its place in the layouts and its full-screen button follow from its row.
 */
export const TABLE = { map, docViewer, chainView, titleFlow, browser, costs, workers, chat, work, spend };

type Table = typeof TABLE;
type HandleOf<Row extends { create(...given: never[]): unknown }> =
  ReturnType<Row["create"]> | (Row extends { exists: unknown } ? null : never);

export type Handles = { readonly [Name in keyof Table]: HandleOf<Table[Name]> };
