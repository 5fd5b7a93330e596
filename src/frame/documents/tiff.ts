import { type FaxOptions, unpackFax } from "./fax";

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
const LOW_FIRST = "t266";
const T4_OPTIONS = "t292";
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
const JPEG = 7;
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
  const sheet = colouredAlike(structuredClone(tags));
  const image = { ...sheet, width, height, data: new Uint8Array() as Uint8Array };
  try {
    image.data = sheet[TILE_WIDTH]
      ? fromTiles(decoder, buffer, sheet)
      : rawOf(decoder, buffer, strips(sheet, buffer.byteLength));
    if (!image.data.length) throw new Error(unreadable);
    return { width, height, data: new Uint8ClampedArray(decoder.toRGBA8(image).buffer as ArrayBuffer) };
  } catch (error) {
    if (error instanceof Error && error.message === unreadable) throw error;
    throw new Error("This TIFF is damaged, or of a kind the viewer cannot read. Save it as PNG instead.", {
      cause: error,
    });
  }
}

type Decoder = typeof import("utif2");

/** Its JPEG reader answers red, green and blue for a grey picture too. */
function colouredAlike(tags: Tags): Tags {
  const samples = samplesOf(tags);
  if (first(tags, COMPRESSION) !== JPEG || samples !== 1) return { ...tags, [SAMPLES]: [samples] };
  return { ...tags, [SAMPLES]: [3], [BITS]: [8, 8, 8], [COLOURS]: [2] };
}

function rawOf(decoder: Decoder, buffer: ArrayBuffer, tags: Tags): Uint8Array {
  const fax = FAX.get(first(tags, COMPRESSION));
  if (fax) return scanned(buffer, tags, fax);
  if (first(tags, COMPRESSION) === JPEG)
    for (const offset of tags[STRIP_OFFSETS] ?? []) checkFrame(new DataView(buffer), offset, tags);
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

function scanned(buffer: ArrayBuffer, tags: Tags, kind: FaxOptions["kind"]): Uint8Array {
  const [width, height] = [first(tags, WIDTH), first(tags, HEIGHT)];
  const options = { width, kind, twoWay: !!(first(tags, T4_OPTIONS) & 1), lowFirst: first(tags, LOW_FIRST) === 2 };
  const line = sizeOf(tags, width, 1);
  const data = new Uint8Array(line * height);
  const rows = Math.min(first(tags, ROWS) || height, height);
  for (const [place, offset] of (tags[STRIP_OFFSETS] ?? []).entries()) {
    const top = place * rows;
    const packed = new Uint8Array(buffer, offset, tags[STRIP_BYTES]![place]);
    unpackFax(packed, data, top * line, Math.min(rows, height - top), options);
  }
  return data;
}

/** No more strips than rows, and none longer than the file. */
function strips(tags: Tags, fileLength: number): Tags {
  const offsets = (tags[STRIP_OFFSETS] ?? []).slice(0, first(tags, HEIGHT));
  const lengths = offsets.map((offset, place) =>
    Math.max(0, Math.min(tags[STRIP_BYTES]?.[place] ?? fileLength, fileLength - offset)),
  );
  return { ...tags, [STRIP_OFFSETS]: offsets, [STRIP_BYTES]: lengths };
}

/** Each tile is decoded as a small picture of one strip, and put in its place. */
function fromTiles(decoder: Decoder, buffer: ArrayBuffer, tags: Tags): Uint8Array {
  const [width, height] = [first(tags, WIDTH), first(tags, HEIGHT)];
  const [wide, high] = [first(tags, TILE_WIDTH), first(tags, TILE_HEIGHT)];
  if (!wide || !high || sizeOf(tags, wide, high) > BYTES) throw new Error(`Tiles of ${wide} × ${high}`);
  const line = sizeOf(tags, width, 1);
  const tileLine = sizeOf(tags, wide, 1);
  const whole = new Uint8Array(line * height);
  const across = Math.ceil(width / wide);
  const { [TILE_OFFSETS]: offsets = [], [TILE_BYTES]: lengths = [] } = tags;
  const { [TILE_WIDTH]: _, [TILE_HEIGHT]: __, ...shared } = tags;
  for (const [place, offset] of offsets.slice(0, across * Math.ceil(height / high)).entries()) {
    const strip = { [STRIP_OFFSETS]: [offset], [STRIP_BYTES]: [lengths[place] ?? 0], [ROWS]: [high] };
    const tile = { ...shared, ...strip, [WIDTH]: [wide], [HEIGHT]: [high] };
    const data = rawOf(decoder, buffer, strips(tile, buffer.byteLength));
    const left = (place % across) * tileLine;
    const top = Math.floor(place / across) * high;
    for (let row = 0; row < high && top + row < height; row++) {
      const part = data.subarray(row * tileLine, row * tileLine + Math.min(tileLine, line - left));
      whole.set(part, (top + row) * line + left);
    }
  }
  return whole;
}
