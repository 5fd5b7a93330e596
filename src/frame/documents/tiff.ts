import { type FaxOptions, unpackFax } from "./fax";
import { unpackLzw } from "./lzw";

/**
 * Scanned sheets and deeds in TIFF files. The decoder trusts what a file says of itself: a few hundred bytes can ask it
 * for gigabytes, or for a list of images without end. So the list is read here, by one check that nothing passes
 * unseen, and the decoder gets single images whose sizes are known to be possible.
 */
export interface TiffImage {
  width: number;
  height: number;
  /** More than a page can show: `decode` would refuse it. */
  tooLarge: boolean;
  /** The picture in 8-bit red, green, blue and opacity. */
  decode(): Promise<TiffPicture>;
}

export interface TiffPicture {
  width: number;
  height: number;
  data: Uint8ClampedArray<ArrayBuffer>;
}

/** The decoder's own form: each tag's values under "t" and its number. */
type Tags = Record<string, number[]>;

/** The most pixels of one image. */
export const TIFF_PIXELS = 80_000_000;
const BYTES = 4 * TIFF_PIXELS;

const WIDTH = "t256";
const HEIGHT = "t257";
const BITS = "t258";
const COMPRESSION = "t259";
const COLOURS = "t262";
const STRIP_OFFSETS = "t273";
const SAMPLES = "t277";
const ROWS = "t278";
const STRIP_BYTES = "t279";
const PLANES = "t284";
const LOW_FIRST = "t266";
const T4_OPTIONS = "t292";
const DIFFERENCES = "t317";
const TILE_WIDTH = "t322";
const TILE_HEIGHT = "t323";
const TILE_OFFSETS = "t324";
const TILE_BYTES = "t325";

// What the picture itself is made from. Tags of cameras and of private makers stay unread.
const READ = new Set([
  256, 257, 258, 259, 262, 266, 273, 277, 278, 279, 284, 292, 317, 320, 322, 323, 324, 325, 338, 339, 347, 513, 514,
  515, 519, 520, 521, 530,
]);
const VALUE_SIZES = new Map([
  [1, 1],
  [3, 2],
  [4, 4],
  [7, 1],
]);
// None, the three fax kinds, LZW, JPEG old and new, Deflate under both its numbers, PackBits.
const COMPRESSIONS = [1, 2, 3, 4, 5, 6, 7, 8, 32946, 32773];
const LZW = 5;
const OLD_JPEG = 6;
const JPEG = 7;
const DEFLATE = [8, 32946];
/** A file's first bytes, which say how its numbers are written. */
const HEAD = 8;
// The decoder unpacks these too, but takes a quarter of a minute for a large plan.
const FAX = new Map<number, FaxOptions["kind"]>([
  [2, "rows"],
  [3, "T4"],
  [4, "T6"],
]);

/** The file's readable images, in its order. None when it isn't a TIFF file. */
export function readTiff(file: Uint8Array | ArrayBuffer): TiffImage[] {
  const bytes = file instanceof Uint8Array ? file : new Uint8Array(file);
  return directories(bytes)
    .filter((tags) => first(tags, WIDTH) > 0 && first(tags, HEIGHT) > 0)
    .map((tags) => {
      const width = first(tags, WIDTH);
      const height = first(tags, HEIGHT);
      const tooLarge = width * height > TIFF_PIXELS || sizeOf(tags, width, height) > BYTES;
      return { width, height, tooLarge, decode: () => decode(bytes, tags) };
    });
}

function directories(bytes: Uint8Array): Tags[] {
  const data = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const order = bytes.length < 8 ? 0 : data.getUint16(0);
  const little = order === 0x4949;
  if ((!little && order !== 0x4d4d) || data.getUint16(2, little) !== 42) return [];
  const found: Tags[] = [];
  const seen = new Set<number>();
  let at = data.getUint32(4, little);
  while (at && at + 2 <= bytes.length) {
    if (seen.has(at)) throw new Error("This TIFF is damaged: its list of images leads back to itself.");
    seen.add(at);
    const end = at + 2 + 12 * data.getUint16(at, little);
    found.push(tagsOf(data, at + 2, Math.min(end, bytes.length - 11), little));
    at = end + 4 <= bytes.length ? data.getUint32(end, little) : 0;
  }
  return found;
}

function tagsOf(data: DataView, start: number, end: number, little: boolean): Tags {
  const tags: Tags = {};
  for (let at = start; at < end; at += 12) {
    const tag = data.getUint16(at, little);
    const type = data.getUint16(at + 2, little);
    const size = VALUE_SIZES.get(type);
    if (!READ.has(tag) || !size) continue;
    const wanted = data.getUint32(at + 4, little);
    const from = wanted * size > 4 ? data.getUint32(at + 8, little) : at + 8;
    const count = Math.max(0, Math.min(wanted, Math.floor((data.byteLength - from) / size)));
    tags[`t${tag}`] = Array.from({ length: count }, (_, place) => valueAt(data, from + place * size, size, little));
  }
  return tags;
}

function valueAt(data: DataView, at: number, size: number, little: boolean): number {
  if (size === 1) return data.getUint8(at);
  return size === 2 ? data.getUint16(at, little) : data.getUint32(at, little);
}

const first = (tags: Tags, tag: string, otherwise = 0): number => tags[tag]?.[0] ?? otherwise;

const samplesOf = (tags: Tags): number => first(tags, SAMPLES, tags[BITS]?.length || 1);

const sizeOf = (tags: Tags, width: number, height: number): number =>
  height * Math.ceil((width * samplesOf(tags) * first(tags, BITS, 1)) / 8);

async function decode(bytes: Uint8Array, tags: Tags): Promise<TiffPicture> {
  const width = first(tags, WIDTH);
  const height = first(tags, HEIGHT);
  if (width * height > TIFF_PIXELS || sizeOf(tags, width, height) > BYTES)
    throw new Error(
      `This scan is too large to show in the browser (${width} × ${height}). Save a smaller copy as PNG.`,
    );
  const unreadable = "This TIFF uses a compression the viewer cannot read. Save it as PNG instead.";
  if (!COMPRESSIONS.includes(first(tags, COMPRESSION, 1))) throw new Error(unreadable);
  const { default: decoder } = await import("utif2");
  // The decoder reads from the buffer's first byte and marks the tags as it goes.
  const { buffer } = new Uint8Array(bytes);
  const sheet = inPlainTerms(structuredClone(tags));
  try {
    if (!isShowable(sheet)) throw new Error("Its colours aren't known");
    const read = first(tags, COMPRESSION) === OLD_JPEG ? decoded : fromParts;
    const raw = read(decoder, buffer, sheet);
    if (!raw.length) throw new Error(unreadable);
    const pixels = decoder.toRGBA8({ ...fromWhite(sheet, raw), width, height }).buffer as ArrayBuffer;
    return { width, height, data: new Uint8ClampedArray(pixels) };
  } catch (error) {
    if (error instanceof Error && error.message === unreadable) throw error;
    throw new Error("This TIFF is damaged, or of a kind the viewer cannot read. Save it as PNG instead.", {
      cause: error,
    });
  }
}

type Decoder = typeof import("utif2");

/** The same picture, told in the few ways the decoder knows. */
function inPlainTerms(tags: Tags): Tags {
  const compression = first(tags, COMPRESSION, 1);
  const samples = samplesOf(tags);
  // Its JPEG reader answers red, green and blue for a grey picture too.
  if (compression === JPEG && samples === 1) return { ...tags, [SAMPLES]: [3], [BITS]: [8, 8, 8], [COLOURS]: [2] };
  // Only these two pack differences between pixels; a file converted from one of them may still say that it does.
  const differences = [LZW, ...DEFLATE].includes(compression) ? first(tags, DIFFERENCES, 1) : 1;
  return { ...tags, [SAMPLES]: [samples], [DIFFERENCES]: [differences] };
}

// Grey from white and from black, red, green and blue, a palette, inks, and what a JPEG is made of: with how many bits.
const SHOWN = new Map([
  [0, [1, 4, 8, 16]],
  [1, [1, 2, 4, 8, 16, 32]],
  [2, [8, 16, 32]],
  [3, [1, 2, 4, 8]],
  [5, [8]],
  [6, [8]],
]);

/** The decoder makes noise, or nothing, of the others. */
function isShowable(tags: Tags): boolean {
  const [samples, bits, colours] = [samplesOf(tags), first(tags, BITS, 1), first(tags, COLOURS)];
  if (samples > 1 && (bits < 8 || first(tags, PLANES) === 2)) return false;
  return !!SHOWN.get(colours)?.includes(bits) && (colours !== 6 || [OLD_JPEG, JPEG].includes(first(tags, COMPRESSION)));
}

/** It knows 16 greys only from white to black. */
function fromWhite(tags: Tags, data: Uint8Array) {
  const isOther = first(tags, BITS, 1) === 4 && first(tags, COLOURS) === 1;
  return { ...tags, ...(isOther && { [COLOURS]: [0] }), data: isOther ? data.map((byte) => ~byte) : data };
}

/** Each strip or tile is unpacked as a small picture of its own, and put in its place. */
function fromParts(decoder: Decoder, buffer: ArrayBuffer, tags: Tags): Uint8Array {
  const { [TILE_WIDTH]: tileWidth, [TILE_HEIGHT]: tileHeight, ...shared } = tags;
  const [width, height] = [first(tags, WIDTH), first(tags, HEIGHT)];
  const [wide, high] = tileWidth
    ? [tileWidth[0], tileHeight?.[0]]
    : [width, Math.min(first(tags, ROWS) || height, height)];
  if (!wide || !high || sizeOf(tags, wide, high) > BYTES) throw new Error(`Tiles of ${wide} × ${high}`);
  const offsets = tags[tileWidth ? TILE_OFFSETS : STRIP_OFFSETS] ?? [];
  const lengths = tags[tileWidth ? TILE_BYTES : STRIP_BYTES] ?? [];
  if (!offsets.length) throw new Error("No picture data");
  const line = sizeOf(tags, width, 1);
  const partLine = sizeOf(tags, wide, 1);
  const whole = new Uint8Array(line * height);
  const across = Math.ceil(width / wide);
  for (const [place, offset] of offsets.slice(0, across * Math.ceil(height / high)).entries()) {
    const left = (place % across) * partLine;
    const top = Math.floor(place / across) * high;
    const rows = tileWidth ? high : Math.min(high, height - top); // the last strip is cut off, the last tile filled up
    const length = Math.max(0, Math.min(lengths[place] ?? buffer.byteLength, buffer.byteLength - offset));
    const strip = { [STRIP_OFFSETS]: [offset], [STRIP_BYTES]: [length], [ROWS]: [rows] };
    const data = unpacked(decoder, buffer, { ...shared, ...strip, [WIDTH]: [wide], [HEIGHT]: [rows] });
    if (wide === width && rows === height) return data;
    for (let row = 0; row < rows && top + row < height; row++) {
      const part = data.subarray(row * partLine, row * partLine + Math.min(partLine, line - left));
      whole.set(part, (top + row) * line + left);
    }
  }
  return whole;
}

/** The rows of a picture of one strip. */
function unpacked(decoder: Decoder, buffer: ArrayBuffer, tags: Tags): Uint8Array {
  const compression = first(tags, COMPRESSION, 1);
  const [width, height, offset] = [first(tags, WIDTH), first(tags, HEIGHT), first(tags, STRIP_OFFSETS)];
  const packed = () => new Uint8Array(buffer, offset, first(tags, STRIP_BYTES));
  const size = sizeOf(tags, width, height);
  const fax = FAX.get(compression);
  if (fax) {
    const data = new Uint8Array(size);
    const options = { kind: fax, twoWay: !!(first(tags, T4_OPTIONS) & 1), lowFirst: first(tags, LOW_FIRST) === 2 };
    unpackFax(packed(), data, 0, height, { width, ...options });
    return data;
  }
  if (compression === LZW) {
    // The decoder's own reading of these never ends when a byte is wrong. It only puts the unpacked numbers right.
    const file = new Uint8Array(HEAD + size);
    file.set(new Uint8Array(buffer, 0, HEAD));
    unpackLzw(packed(), file.subarray(HEAD));
    return decoded(decoder, file.buffer, { ...tags, [COMPRESSION]: [1], [STRIP_OFFSETS]: [HEAD] });
  }
  if (compression === JPEG) checkFrame(new DataView(buffer), offset, tags);
  return decoded(decoder, buffer, tags);
}

function decoded(decoder: Decoder, buffer: ArrayBuffer, tags: Tags): Uint8Array {
  const image = { ...tags } as unknown as import("utif2").IFD;
  decoder.decodeImage(buffer, image);
  return image.data ?? new Uint8Array();
}

/** A JPEG inside says its own size, and the decoder makes room for that before it reads on. */
function checkFrame(data: DataView, offset: number, tags: Tags): void {
  let at = offset + 2;
  while (at + 9 <= data.byteLength && data.getUint8(at) === 0xff) {
    const marker = data.getUint8(at + 1);
    if (marker >= 0xc0 && marker <= 0xc2) {
      const [high, wide] = [data.getUint16(at + 5), data.getUint16(at + 7)];
      if (high > first(tags, HEIGHT) + 64 || wide > first(tags, WIDTH) + 64)
        throw new Error(`A JPEG of ${wide} × ${high}`);
      return;
    }
    at += 2 + data.getUint16(at + 2);
  }
}
