/** The decoder's own form: each tag's values under "t" and its number. */
export type Tags = Record<string, number[]>;

export const WIDTH = "t256";
export const HEIGHT = "t257";
export const BITS = "t258";
export const COMPRESSION = "t259";
export const COLOURS = "t262";
export const LOW_FIRST = "t266";
export const STRIP_OFFSETS = "t273";
export const ORIENTATION = "t274";
export const SAMPLES = "t277";
export const ROWS = "t278";
export const STRIP_BYTES = "t279";
export const DOTS_ACROSS = "t282";
export const DOTS_DOWN = "t283";
export const PLANES = "t284";
export const T4_OPTIONS = "t292";
export const DIFFERENCES = "t317";
export const TILE_WIDTH = "t322";
export const TILE_HEIGHT = "t323";
export const TILE_OFFSETS = "t324";
export const TILE_BYTES = "t325";
export const NUMBERS = "t339";
export const JPEG_TABLES = "t347";

// What the picture itself is made from. Tags of cameras and of private makers stay unread.
const READ = new Set([
  256, 257, 258, 259, 262, 266, 273, 274, 277, 278, 279, 282, 283, 284, 292, 317, 320, 322, 323, 324, 325, 338, 339,
  347, 513, 514, 515, 519, 520, 521, 530,
]);
const FRACTION = 8;
const VALUE_SIZES = new Map([
  [1, 1],
  [3, 2],
  [4, 4],
  [5, FRACTION],
  [7, 1],
]);

/**
 * What the file says of one image. A tag may claim a list as long as the file, so its values are read when they are
 * asked for, and no more of them than asked.
 */
export type Directory = (most: number) => Tags;

interface Values {
  from: number;
  size: number;
  count: number;
}

/**
 * The file's images, in its order. None when it isn't a TIFF file. `onCut` hears of a further image, or of tags, that
 * the file names and doesn't hold.
 */
export function directories(bytes: Uint8Array, onCut = () => {}): Directory[] {
  const data = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const order = bytes.length < 8 ? 0 : data.getUint16(0);
  const little = order === 0x4949;
  if ((!little && order !== 0x4d4d) || data.getUint16(2, little) !== 42) return [];
  const found: Directory[] = [];
  const seen = new Set<number>();
  let room = bytes.length; // lists of tags that lie over each other would take more than there is
  let at = data.getUint32(4, little);
  while (at && at + 2 <= bytes.length) {
    const end = at + 2 + 12 * data.getUint16(at, little);
    room -= Math.min(end, bytes.length) - at;
    if (seen.has(at) || room < 0) throw new Error("This TIFF is damaged: its list of images leads back to itself.");
    seen.add(at);
    if (end > bytes.length) onCut();
    const tags = tagsIn(data, at + 2, Math.min(end, bytes.length - 11), little, onCut);
    found.push((most) => read(data, tags, little, most));
    at = end + 4 <= bytes.length ? data.getUint32(end, little) : 0;
  }
  if (at) onCut();
  return found;
}

function tagsIn(data: DataView, start: number, end: number, little: boolean, onCut: () => void): Map<number, Values> {
  const tags = new Map<number, Values>();
  for (let at = start; at < end; at += 12) {
    const tag = data.getUint16(at, little);
    const size = VALUE_SIZES.get(data.getUint16(at + 2, little));
    if (!READ.has(tag) || !size || tags.has(tag)) continue;
    const wanted = data.getUint32(at + 4, little);
    const from = wanted * size > 4 ? data.getUint32(at + 8, little) : at + 8;
    // The picture is whole without its fractions, which only say how large its dots are.
    if (from + wanted * size > data.byteLength && size !== FRACTION) onCut();
    tags.set(tag, { from, size, count: Math.max(0, Math.min(wanted, Math.floor((data.byteLength - from) / size))) });
  }
  return tags;
}

function read(data: DataView, tags: Map<number, Values>, little: boolean, most: number): Tags {
  const valueAt = (at: number, size: number): number => {
    if (size === FRACTION) return data.getUint32(at, little) / data.getUint32(at + 4, little);
    if (size === 1) return data.getUint8(at);
    return size === 2 ? data.getUint16(at, little) : data.getUint32(at, little);
  };
  return Object.fromEntries(
    [...tags].map(([tag, { from, size, count }]) => [
      `t${tag}`,
      Array.from({ length: Math.min(count, most) }, (_, place) => valueAt(from + place * size, size)),
    ]),
  );
}

export const first = (tags: Tags, tag: string, otherwise = 0): number => tags[tag]?.[0] ?? otherwise;

export const samplesOf = (tags: Tags): number => first(tags, SAMPLES, tags[BITS]?.length || 1);

/** The bytes of the unpacked picture, or of a part of it. */
export const sizeOf = (tags: Tags, width: number, height: number): number =>
  height * Math.ceil((width * samplesOf(tags) * first(tags, BITS, 1)) / 8);

/** How many strips or tiles the picture is in. */
export function partsOf(tags: Tags): number {
  const rows = first(tags, TILE_WIDTH) ? first(tags, TILE_HEIGHT) : first(tags, ROWS);
  const wide = first(tags, TILE_WIDTH) || first(tags, WIDTH);
  return Math.ceil(first(tags, WIDTH) / wide) * Math.ceil(first(tags, HEIGHT) / (rows || first(tags, HEIGHT)));
}
