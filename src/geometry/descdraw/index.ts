import type { reader } from "./reader";

/**
 * Reads deeds' metes and bounds, call by call, and draws them. A map's drawings need it, and the chain of title shows
 * before them: until `loadDescDraw` has resolved, this object is empty.
 */
export const DescDraw = {} as typeof reader;

/** Rejects where the code can't be fetched. Called again, it tries again. */
export async function loadDescDraw(): Promise<void> {
  if (!("solve" in DescDraw)) Object.assign(DescDraw, (await import("./reader")).reader);
}
