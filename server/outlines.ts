import { type Outline, outlineOf, type StoredFile } from "../src/store/serving";

/** Reads what the list of projects tells of a file. */
export type Outlines = typeof outlineOf;

/** A firm has years of projects, and few of them change between two lists: only those are read again. */
export function rememberedOutlines(): Outlines {
  const known = new Map<string, Pick<StoredFile, "modified" | "size"> & { outline: Outline }>();
  return async (file) => {
    const { path, modified, size } = file;
    const last = known.get(path);
    if (last?.modified === modified && last.size === size) return last.outline;
    const outline = await outlineOf(file);
    if (outline) known.set(path, { modified, size, outline }); // what failed may be read the next time
    return outline;
  };
}
