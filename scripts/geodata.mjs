// Makes the data that can't be kept in the repository: the NAD27 shift grids and the geomagnetic models.
//
// Each source file comes from the folder that CORVANE_GEODATA names, else from the cache, else from its public source,
// and is used only when its sum is right. What is made stays: delete the folder `generated` to make it again.
import { createHash } from "node:crypto";
import { existsSync } from "node:fs";
import { mkdir, readFile, rename, writeFile } from "node:fs/promises";
import { basename, dirname, join, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import { inflateSync } from "node:zlib";

const ROOT = resolve(dirname(fileURLToPath(import.meta.url)), "..");
const DOWNLOAD_MS = 10_000;

const FILES = {
  conus: {
    path: "nadcon5/us_noaa_nadcon5_nad27_nad83_1986_conus.tif",
    sha256: "c7d587e0d0b39b9f46c7de850b9a6a468c17b7139f82a313aa43aa4a64d94fa8",
    url: "https://cdn.proj.org/us_noaa_nadcon5_nad27_nad83_1986_conus.tif",
  },
  alaska: {
    path: "nadcon5/us_noaa_nadcon5_nad27_nad83_1986_alaska.tif",
    sha256: "5a71a9bcd73ad0011561d72288e100917bfe6295673e524008b295acbef2447c",
    url: "https://cdn.proj.org/us_noaa_nadcon5_nad27_nad83_1986_alaska.tif",
  },
  igrf: {
    path: "geomag/IGRF14.shc",
    sha256: "717f6dce821a8f2bfcc6a77f79cc227ba91f61aeb458d5433e8c72450d48f8e0",
    url: "https://zenodo.org/records/14012302/files/IGRF14.shc?download=1",
  },
  gufm1: {
    path: "geomag/gufm1_data.txt",
    sha256: "f34345bb660c81470c2a65d1779d0d1b0f5c7111982389df0f2bf35b0a6981d5",
    page: "https://jupiter.ethz.ch/~cfinlay/gufm1.html", // links to the file
  },
};

const SETS = [
  {
    file: "nadcon5.json",
    name: "the NAD27 grids",
    sources: ["conus", "alaska"],
    make: ([conus, alaska]) => ({ conus: shiftGrid(conus, "conus"), alaska: shiftGrid(alaska, "alaska") }),
  },
  {
    file: "geomag.json",
    name: "the geomagnetic models",
    sources: ["gufm1", "igrf"],
    make: ([gufm1, igrf]) => ({ gufm1: historicalModel(String(gufm1)), igrf: referenceModel(String(igrf)) }),
  },
];

/**
 * Makes what is missing and answers the names of the sets that had to be left out. It fails nothing: the page starts
 * without them and says so where they are needed.
 */
export async function prepareGeodata({
  folder = process.env.CORVANE_GEODATA,
  cache = join(ROOT, ".cache/geodata"),
  out = join(ROOT, "src/geometry/data/generated"),
  download = fetch,
  say = console.log,
} = {}) {
  const reasons = await Promise.all(
    SETS.map(async ({ file, name, sources, make }) => {
      if (existsSync(join(out, file))) return null;
      try {
        const bytes = await Promise.all(sources.map((source) => read(FILES[source], { folder, cache, download })));
        await write(join(out, file), JSON.stringify(make(bytes)));
        return null;
      } catch (error) {
        return { name, why: error.message };
      }
    }),
  );
  const left = reasons.filter((reason) => reason !== null);
  if (left.length) say(`Left out of this build: ${left.map(({ name, why }) => `${name} (${why})`).join(", ")}.`);
  return left.map(({ name }) => name);
}

async function read(file, { folder, cache, download }) {
  const name = basename(file.path);
  const cached = join(cache, name);
  const places = [...(folder ? [join(folder, file.path), join(folder, name)] : []), cached];
  for (const place of places) {
    const bytes = await readFile(place).catch(() => null);
    if (bytes && sumOf(bytes) === file.sha256) return bytes;
  }
  const bytes = await fetched(file, download).catch(() => {
    throw new Error(`${name} can't be downloaded`);
  });
  if (sumOf(bytes) !== file.sha256) throw new Error(`the ${name} downloaded isn't the file expected`);
  await write(cached, bytes).catch(() => {}); // without the cache, the next build downloads it again
  return bytes;
}

async function fetched({ path, url, page }, download) {
  const signal = AbortSignal.timeout(DOWNLOAD_MS);
  const get = async (address) => {
    const answer = await download(address, { signal });
    if (!answer.ok) throw new Error(`${address}: ${answer.status}`);
    return Buffer.from(await answer.arrayBuffer());
  };
  if (url) return get(url);
  const links = [...String(await get(page)).matchAll(/href\s*=\s*["']?([^"'\s>]+)/gi)].map(([, link]) => link);
  const link = links.find((link) => link.endsWith(basename(path)));
  if (!link) throw new Error(`${page} has no link to ${basename(path)}`);
  return get(new URL(link, page));
}

const sumOf = (bytes) => createHash("sha256").update(bytes).digest("hex");

/** Whole or not at all: a build beside this one may be reading the same file. */
async function write(path, content) {
  await mkdir(dirname(path), { recursive: true });
  const draft = `${path}.${process.pid}`;
  await writeFile(draft, content);
  await rename(draft, path);
}

function shiftGrid(bytes, region) {
  const { width, height, step, west, north, values } = readGeoTiff(bytes);
  return {
    lon0: west,
    lat0: north,
    step,
    w: width,
    h: height,
    source: `NGS NADCON5 (20160901 release), us_noaa_nadcon5_nad27_nad83_1986_${region}.tif`,
    data: values.toString("base64"),
  };
}

/** The one kind of GeoTIFF that the grids come in: 32-bit floats, one deflated strip, floating-point predictor. */
function readGeoTiff(bytes) {
  const tags = tagsOf(bytes);
  const first = (tag) => tags.get(tag)?.[0];
  const kind = { bits: first(258), compression: first(259), planar: first(284) ?? 1, predictor: first(317) };
  const strips = tags.get(273).length;
  if (kind.bits !== 32 || kind.compression !== 8 || kind.planar !== 1 || kind.predictor !== 3 || strips !== 1)
    throw new Error(`a grid in another form: ${JSON.stringify({ ...kind, strips })}`);
  const [width, height, samples] = [first(256), first(257), first(277)];
  const strip = inflateSync(bytes.subarray(first(273), first(273) + first(279)));
  const [, , , west, north] = tags.get(33922);
  return { width, height, step: first(33550), west, north, values: unpredict(strip, width * samples, height, samples) };
}

function tagsOf(bytes) {
  const little = bytes.toString("latin1", 0, 2) === "II";
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const readers = {
    3: { size: 2, at: (offset) => view.getUint16(offset, little) },
    4: { size: 4, at: (offset) => view.getUint32(offset, little) },
    12: { size: 8, at: (offset) => view.getFloat64(offset, little) },
  };
  const tags = new Map();
  const directory = view.getUint32(4, little);
  for (let i = 0; i < view.getUint16(directory, little); i++) {
    const entry = directory + 2 + i * 12;
    const reader = readers[view.getUint16(entry + 2, little)];
    if (!reader) continue; // texts and the like
    const count = view.getUint32(entry + 4, little);
    const start = count * reader.size <= 4 ? entry + 8 : view.getUint32(entry + 8, little);
    tags.set(
      view.getUint16(entry, little),
      Array.from({ length: count }, (_, n) => reader.at(start + n * reader.size)),
    );
  }
  return tags;
}

/**
 * Undoes the floating-point predictor: each row holds its values' highest bytes, then the next ones, and so on, every
 * byte less the one before it. The values come out as little-endian floats.
 */
function unpredict(strip, values, rows, samples) {
  const out = Buffer.alloc(strip.length);
  for (let row = 0; row < rows; row++) {
    const line = strip.subarray(row * values * 4, (row + 1) * values * 4);
    for (let i = samples; i < line.length; i++) line[i] += line[i - samples];
    for (let value = 0; value < values; value++)
      for (let byte = 0; byte < 4; byte++) out[(row * values + value) * 4 + byte] = line[(3 - byte) * values + value];
  }
  return out;
}

function historicalModel(text) {
  const [lmax, splines, ...numbers] = numbersOf(text.slice(text.indexOf("\n")));
  const knots = numbers.splice(0, splines + 4);
  return { lmax, knots, coeffs: hundredths(numbers.slice(0, splines * lmax * (lmax + 2))) };
}

function referenceModel(text) {
  const lines = text.split("\n").filter((line) => line.trim() && !line.startsWith("#"));
  const [[, nmax], epochs, ...rows] = lines.map(numbersOf);
  const column = (index) => rows.map((row) => row[index + 2]); // after n and m
  const last = epochs.length - 1; // a forecast: it gives the yearly change since the epoch before it
  const change = column(last).map((value, i) => (value - column(last - 1)[i]) / (epochs[last] - epochs[last - 1]));
  return {
    nmax,
    epochs: epochs.slice(0, last),
    coeffs: hundredths(epochs.slice(0, last).flatMap((_, index) => column(index))),
    sv: hundredths(change),
  };
}

const numbersOf = (text) => text.trim().split(/\s+/).map(Number);

function hundredths(values) {
  const bytes = Buffer.alloc(values.length * 4);
  values.forEach((value, i) => {
    bytes.writeInt32LE(Math.round(value * 100), i * 4);
  });
  return bytes.toString("base64");
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await prepareGeodata();
