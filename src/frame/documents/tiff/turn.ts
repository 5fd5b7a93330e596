/**
 * A scanner may store a sheet as it lay on the glass, and say with a number from 1 to 8
 * on which edges its first row and its first column belong.
 */
export const isOnItsSide = (orientation: number): boolean => orientation > 4 && orientation <= 8;

/** The picture as it is to be seen. */
export function upright(pixels: Uint32Array, width: number, height: number, orientation: number): Uint32Array {
  const stored = orientation >= 1 && orientation <= 8 ? orientation - 1 : 0;
  // 1 to 4 only mirror the rows, the columns or both; 5 to 8 do the same after rows and columns have changed places.
  const isAcross = isOnItsSide(orientation);
  const turn = stored % 4;
  const seen = isAcross ? exchanged(pixels, width, height) : pixels;
  if (turn > 1) seen.reverse(); // a half turn
  if (turn === 1 || turn === 3) {
    const row = isAcross ? height : width;
    for (let at = 0; at < seen.length; at += row) seen.subarray(at, at + row).reverse();
  }
  return seen;
}

/** Columns become rows. */
function exchanged(pixels: Uint32Array, width: number, height: number): Uint32Array {
  const result = new Uint32Array(pixels.length);
  for (let y = 0; y < height; y++)
    for (let x = 0, at = y * width; x < width; x++, at++) result[x * height + y] = pixels[at]!;
  return result;
}
