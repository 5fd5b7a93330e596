import { isRecord } from "../../../base";
import type { ImageReading } from "../types";

/** Asks about one picture, and gives the answer's fields: none where it is no record. Its failures are the caller's. */
export async function ask(
  sample: ImageReading,
  prompt: string,
  raster: HTMLCanvasElement,
  signal?: AbortSignal,
): Promise<Record<string, unknown> | null> {
  const image = await new Promise<Blob | null>((resolve) => raster.toBlob(resolve, "image/jpeg", 0.9));
  const answer = await sample.json(prompt, { images: image ? [image] : [], signal, modelTier: "default" });
  return isRecord(answer) ? answer : null;
}

export async function canSee(sample: ImageReading | null | undefined): Promise<boolean> {
  try {
    return !!sample && (await sample.limits())?.images === true;
  } catch {
    return false; // a refusal is no failure: the pixels are searched without it
  }
}
