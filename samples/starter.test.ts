/*
 * Checks the starter job as it lies on disk, first against a fresh run of its maker and then by
 * the program's own chain, viewer and drawing code. The chain and the map are read once, when the
 * module loads, and the later tests share them. Those tests therefore judge the kept files, and
 * the first one ties these to what the maker gives now.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";
import { expect, test, vi } from "vitest";
import { loadChainEditing } from "../src/chain";
import type { ChainDoc, MapDoc } from "../src/chain/types";
import { loadDescDraw } from "../src/geometry";
import { DocViewer } from "../src/views";
import { starterJob } from "./make/main";

const Chain = await loadChainEditing();
const DescDraw = await loadDescDraw();

const SAMPLES = import.meta.dirname;
const JOB = "mount-desert-tax-map-3";
const read = (path: string) => JSON.parse(readFileSync(join(SAMPLES, path), "utf8"));
const chain: ChainDoc = read(`${JOB}/lots-abc.chain`);
const map: MapDoc = read(`${JOB}/tax-map-3.deedmap`);

test("the committed files are those that npm run samples makes", () => {
  const made = starterJob();
  const kept = [JOB, "library"].flatMap((folder) =>
    readdirSync(join(SAMPLES, folder)).map((name) => `${folder}/${name}`),
  );
  // Names are compared before bytes, so a file left over from an older run fails as surely as one
  // that is absent.
  expect(kept.sort()).toEqual([...made.keys()].sort());
  for (const [path, bytes] of made) expect(readFileSync(join(SAMPLES, path)).equals(bytes), path).toBe(true);
});

test("the chain has nothing to warn of, and every link of it leads somewhere on the map", () => {
  expect(Chain.validate(chain)).toEqual({ ok: true, issues: [] });
  expect(chain.rev).toBeGreaterThan(136); // older starter jobs are known by theirs
  expect(Chain.brokenLinks(chain, map)).toEqual([]);
  expect(Chain.certaintyHints(Chain.build(chain), map)).toEqual([]);
  expect(Chain.meetings(chain)).toEqual([]);
});

test("the viewer finds all words that a deed marks, on their own page", async () => {
  const measureText = (text: string) => ({ width: text.length });
  vi.stubGlobal("document", { createElement: () => ({ getContext: () => ({ measureText }) }) });
  const lost: string[] = [];
  for (const { id, documents = [] } of chain.events) {
    const { path, pages = 0, annotations = [] } = documents[0]!;
    // A path that starts with two steps up is taken from the job's folder with one step up, and so
    // begins in samples/.
    const data = new Uint8Array(readFileSync(join(SAMPLES, JOB, path.replace("../../", "../"))));
    const pdf = await getDocument({ data, verbosity: 0 }).promise;
    expect(pdf.numPages).toBe(pages);
    for (let n = 1; n <= pages; n++) {
      const here = annotations.filter(({ page }) => page === n);
      const found = await DocViewer.locateQuotes(await pdf.getPage(n), here);
      // Lost quotes are gathered over the whole chain, so one failure shows them all.
      lost.push(...here.filter((one) => !found.has(one.id)).map(({ quote }) => `${id} ${n}: ${quote}`));
    }
    await pdf.destroy();
  }
  vi.unstubAllGlobals();
  expect(lost).toEqual([]);
});

test("the old deeds' courses close, and run over the corners that the map has today", () => {
  const drawings = map.layers!.filter(({ type }) => type === "descdraw");
  expect(drawings).toHaveLength(3);
  const corners = [...(map.layers!.find(({ id }) => id === "lots")!.monuments as { at: [number, number] }[])];
  for (const { name, src, placement, variation } of drawings) {
    const drawing = DescDraw.solve(read(String(src).replace("../../", "")), { foot: "us_ft", variation });
    expect(drawing.issues, String(name)).toEqual([]);
    expect(drawing.figures[0]!.misclosure!.ft).toBeLessThan(1);
    const { e, n } = placement as { e: number; n: number };
    for (const point of drawing.points) {
      // Taking the placement off a map corner brings it into the drawing's own feet, where the
      // nearest corner must lie within 3.
      const misses = corners.map(({ at }) => Math.hypot(at[0] - e - point.e!, at[1] - n - point.n!));
      expect(Math.min(...misses), `${name}, corner ${point.id}`).toBeLessThan(3);
    }
  }
});
