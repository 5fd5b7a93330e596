import { type Outline, outlineOf, type StoredFile } from "../src/store/serving";
import { queue } from "./disk";

/** Reads what the list of projects tells of a file. */
export type Outlines = typeof outlineOf;

/** The first lists after a start read every project: whoever saves meanwhile reads in between. */
const AT_ONCE = 8;

/** A firm has years of projects, and few of them change between two lists: only those are read again. */
export function rememberedOutlines(): Outlines {
  const known = new Map<string, Pick<StoredFile, "modified" | "size"> & { outline: Outline }>();
  const turns = Array.from({ length: AT_ONCE }, queue);
  let next = 0;
  async function read(file: StoredFile): Promise<Outline | null> {
    const { path, modified, size } = file;
    const last = known.get(path); // another list may have read it while this one waited
    if (last?.modified === modified && last.size === size) return last.outline;
    const outline = await outlineOf(file);
    if (outline) known.set(path, { modified, size, outline }); // what failed may be read the next time
    return outline;
  }
  return (file) => turns[next++ % AT_ONCE]!(() => read(file));
}
