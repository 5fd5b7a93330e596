import { vi } from "vitest";
import type { FileInfo } from "../store/types";
import type { MapDoc, MapLayer, Monument } from "./types";

/** For tests: a store of maps in memory, as the map's host hooks, and the files of their layers by layer id. */
export function madeUpStore(docs: Record<string, Partial<MapDoc>>, files: Record<string, Partial<FileInfo>> = {}) {
  const maps = new Map(Object.entries(docs).map(([path, doc]) => [path, { doc, mtime: 1 }]));
  /** Answers to the next saves, in place of the store's own. */
  const refusals: (Record<string, unknown> | Error)[] = [];
  const puts: { doc: MapDoc; base_mtime: unknown; based_on?: number }[] = [];
  const toasts: string[] = [];

  const pathOf = (request: string) => new URLSearchParams(request.split("?")[1]).get("path")!;

  const deps = {
    toast: vi.fn((text: string) => void toasts.push(text)),
    onVersion: vi.fn(),
    onOpen: vi.fn(),
    // biome-ignore lint/suspicious/noExplicitAny: as the store's own
    apiJSON: vi.fn(async (request: string): Promise<any> => {
      if (request === "deedmaps") return { maps: [] };
      const path = pathOf(request);
      const map = maps.get(path);
      if (!map) throw Object.assign(new Error("That DeedMap file does not exist."), { status: 404 });
      const { doc, mtime } = map;
      if (request.includes("meta=1")) return { path, mtime };
      return { path, mtime, writable: true, doc: structuredClone(doc), files };
    }),
    api: vi.fn(async (request: string, { json }: { json?: unknown } = {}) => {
      const body = structuredClone(json) as (typeof puts)[number];
      puts.push(body);
      const refusal = refusals.shift();
      if (refusal instanceof Error) throw refusal;
      if (refusal) return answer(refusal, 409);
      const map = maps.get(pathOf(request))!;
      if (body.base_mtime !== map.mtime)
        return answer({ error: "The map changed since you opened it.", mtime: map.mtime }, 409);
      maps.set(pathOf(request), { doc: body.doc, mtime: map.mtime + 1 });
      return answer({ ok: true, mtime: map.mtime + 1 });
    }),
  };

  /** Somebody else writes the file. */
  function write(path: string, doc: Partial<MapDoc>): void {
    maps.set(path, { doc, mtime: maps.get(path)!.mtime + 1 });
  }

  return { deps, maps, puts, refusals, toasts, write };
}

/** A real answer's text takes a while to be read, however the test's clock stands. */
const answer = (body: object, status = 200) => ({ ok: status === 200, status, json: async () => body }) as Response;

/** Waits for what a busy machine takes its time over. */
export const until = (check: () => void) => vi.waitFor(check, 60_000);

/** A layer of the job's lots: one square lot of 100 feet with its south-west corner at the origin. */
export const squareLot = (more: Partial<MapLayer> = {}): MapLayer => ({
  id: "lots",
  type: "lots",
  visible: true,
  monuments: [
    { id: "m1", at: [0, 0] },
    { id: "m2", at: [100, 0] },
    { id: "m3", at: [100, 100] },
    { id: "m4", at: [0, 100] },
  ],
  lines: [{ id: "l1", from: "m1", to: "m2" }],
  lots: [{ line: "L1", corners: ["m1", "m2", "m3", "m4"] }],
  ...more,
});

/** 400 lots in rows; the one from 0, 0 up is "m10_10". */
export function hundredsOfLots(feet = 20): MapLayer {
  const spots = Array.from({ length: 21 * 21 }, (_, i) => [i % 21, Math.floor(i / 21)] as const);
  const id = (column: number, row: number) => `m${column}_${row}`;
  const monuments = spots.map(([u, v]): Monument => ({ id: id(u, v), at: [(u - 10) * feet, (v - 10) * feet] }));
  const lots = spots
    .filter(([u, v]) => u < 20 && v < 20)
    .map(([u, v]) => ({ line: id(u, v), corners: [id(u, v), id(u + 1, v), id(u + 1, v + 1), id(u, v + 1)] }));
  return squareLot({ monuments, lines: [], lots });
}
