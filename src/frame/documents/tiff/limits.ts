/** The most bytes of one unpacked picture. */
export const MOST_BYTES = 320_000_000;
/** The most pixels of one image. */
export const TIFF_PIXELS = MOST_BYTES / 4;
