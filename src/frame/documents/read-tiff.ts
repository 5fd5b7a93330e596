import type { TiffImage } from "./tiff";

/** The file's readable images, in its order. None when it isn't a TIFF file. The reader comes with the first scan. */
export async function readTiff(file: Uint8Array | ArrayBuffer): Promise<TiffImage[]> {
  return (await import("./tiff")).readTiff(file);
}

/** False where its end was cut off. */
export async function isWholeTiff(file: Uint8Array): Promise<boolean> {
  return (await import("./tiff")).isWholeTiff(file);
}
