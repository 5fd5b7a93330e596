import { createHash } from "node:crypto";
import { mkdtemp, readdir, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { prepareGeodata } from "./geodata.mjs";

let room: string;
const said: string[] = [];

beforeEach(async () => {
  room = await mkdtemp(join(tmpdir(), "geodata-"));
  said.length = 0;
});
afterEach(() => rm(room, { recursive: true }));

const prepare = (folder: string | undefined, download: () => Promise<Response>) =>
  prepareGeodata({
    folder: folder ?? "",
    cache: join(room, "cache"),
    out: join(room, "out"),
    download,
    say: (line: string) => said.push(line),
  });

test("without a network, one line says what is left out", async () => {
  const left = await prepare(undefined, () => Promise.reject(new Error("offline")));
  expect(left).toEqual(["the NAD27 grids", "the geomagnetic models"]);
  expect(said).toEqual([expect.stringMatching(/^Left out of this build: the NAD27 grids \(.+\), .+\.$/)]);
});

test("a download that isn't the file expected is kept nowhere", async () => {
  await prepare(undefined, async () => new Response('<a href="gufm1_data.txt">Please sign in</a>'));
  expect(said[0]).toContain("isn't the file expected");
  expect(await readdir(room)).toEqual([]);
});

const sources = process.env.CORVANE_GEODATA;

test.skipIf(!sources)("the grids and models come out to the last bit", async () => {
  expect(await prepare(sources, () => Promise.reject(new Error("offline")))).toEqual([]);
  const read = async (file: string) => JSON.parse(await readFile(join(room, "out", file), "utf8"));
  const { conus, alaska } = await read("nadcon5.json");
  const { gufm1, igrf } = await read("geomag.json");
  expect([conus.data, alaska.data, gufm1.coeffs, igrf.coeffs, igrf.sv].map(sumOf)).toEqual([
    "1d146f4d6a123b449d24b9bdfa079e9f1e57248e1707f98bb249af635d46dcfa",
    "b27df1084f08bb33a6ebb03cdc50a3159d4c6b022dfced4341b3c8f95fa3baae",
    "8308d9552b7c5138674488c1ea25d2f6596e016895c72f715c2c9b3eca7d05de",
    "bbd728f640bdac39b05d4d19044fdebeac6f51932c4042383b5205b9421e4740",
    "8b82820180e785f1f94ea702e280c729247fb9fd08a803932e9e7b78856b822f",
  ]);
  expect(alaska).toMatchObject({ lon0: 172, lat0: 73, step: 0.5, w: 121, h: 47 });
  expect([gufm1.knots.length, gufm1.knots[166], igrf.epochs.length]).toEqual([167, 1997.5, 26]);
});

const sumOf = (base64: string) => createHash("sha256").update(Buffer.from(base64, "base64")).digest("hex");
