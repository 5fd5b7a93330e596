import { afterEach, expect, test, vi } from "vitest";
import type { Edition } from "../../page/edition";
import { forgetKept } from "../kept";
import { forgetProjects } from "./forget";

afterEach(() => vi.unstubAllGlobals());

const [GONE, LIVING, OTHER] = ["gone", "living", "other"].map((name) => `/outbox/deedmaps/${name}/${name}.deedmap`);

async function forgotten(living: string[] | Error, { MERRO_DESK = true, copied = GONE, open = OTHER } = {}) {
  const told: string[] = [];
  const forgetProjectDocuments = async (maps: string[]) => void told.push(`documents of ${maps.length}`);
  vi.stubGlobal("CorvaneDesktop", { forgetProjectDocuments });
  await forgetProjects(
    {
      edition: { MERRO_DESK, MERRO: true },
      settings: { get: () => ({ from: copied }) },
      console: { forgetChat: () => told.push("chat") },
      map: { path: open },
      list: async () => {
        if (living instanceof Error) throw living;
        return living.map((map) => ({ map }));
      },
      dropCopy: async (forGood: boolean) => void told.push(forGood ? "copy, for good" : "copy"),
    } as unknown as Parameters<typeof forgetProjects>[0],
    { maps: [GONE, LIVING, GONE, 7] },
  );
  return told;
}

test("what this device kept of a deleted project goes, and a living one at the same path keeps all", async () => {
  expect(await forgotten([LIVING!])).toEqual(["chat", "copy", "documents of 1"]);
  expect(await forgotten([LIVING!], { open: GONE })).toContain("copy, for good");
  expect(await forgotten([LIVING!], { copied: LIVING })).toEqual(["chat", "documents of 1"]);
  expect(await forgotten([LIVING!], { MERRO_DESK: false })).toEqual(["chat"]);
});

test("nothing is forgotten while nobody can tell which projects live", async () => {
  expect(await forgotten(new Error("offline"))).toEqual([]);
});

test("of a deleted project's own paths nothing is kept; another's, and the other place's, keep all", () => {
  const KEYS = [
    "next.chat:/a/x.deedmap",
    "next.timeline:/a/x.chain",
    "dm.view:/a/x.deedmap",
    "closing.map:/a/x.deedmap",
    "closing.map:merro:/a/x.deedmap",
    "next.chat:/a2/x.deedmap",
    "next.look",
  ];
  const keptWith = (edition: Partial<Edition>) => {
    const texts = new Map(KEYS.map((key) => [`corvane.${key}`, "1"]));
    vi.stubGlobal("localStorage", {
      get length() {
        return texts.size;
      },
      key: (at: number) => [...texts.keys()][at],
      removeItem: (key: string) => texts.delete(key),
    });
    forgetKept({ edition: edition as Edition, console: null }, "/a/x.deedmap");
    return [...texts.keys()].map((key) => key.slice("corvane.".length));
  };
  const others = ["next.chat:/a2/x.deedmap", "next.look"];
  expect(keptWith({ MERRO: true, MERRO_DESK: true })).toEqual(["closing.map:/a/x.deedmap", ...others]);
  const ofMerro = ["next.chat:/a/x.deedmap", "closing.map:merro:/a/x.deedmap"];
  expect(keptWith({ MERRO: false, MERRO_DESK: false })).toEqual([...ofMerro, ...others]);
});
