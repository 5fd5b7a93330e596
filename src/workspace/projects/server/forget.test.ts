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

/** What is left of these keys once a project was forgotten. */
function keptWith(edition: Partial<Edition>, map: string, keys: string[]): string[] {
  const texts = new Map(keys.map((key) => [`corvane.${key}`, "1"]));
  vi.stubGlobal("localStorage", {
    get length() {
      return texts.size;
    },
    key: (at: number) => [...texts.keys()][at],
    removeItem: (key: string) => texts.delete(key),
  });
  forgetKept({ edition: edition as Edition, console: null }, map);
  return [...texts.keys()].map((key) => key.slice("corvane.".length));
}

test("of a deleted project's own paths nothing is kept; another's, and the other place's, keep all", () => {
  const dir = "/outbox/deedmaps/a";
  const keys = [
    `next.chat:${dir}/x.deedmap`,
    `next.timeline:${dir}/title.chain`,
    `dm.view:${dir}/x.deedmap`,
    `closing.map:${dir}/x.deedmap`,
    `closing.map:merro:${dir}/x.deedmap`,
    `next.chat:${dir}2/x.deedmap`,
    "next.look",
  ];
  const others = [`next.chat:${dir}2/x.deedmap`, "next.look"];
  const map = `${dir}/x.deedmap`;
  expect(keptWith({ MERRO: true, MERRO_DESK: true }, map, keys)).toEqual([`closing.map:${map}`, ...others]);
  const ofMerro = [`next.chat:${map}`, `closing.map:merro:${map}`];
  expect(keptWith({ MERRO: false, MERRO_DESK: false }, map, keys)).toEqual([...ofMerro, ...others]);
});

test.each(["/x.deedmap", "/outbox/x.deedmap", "/outbox/deedmaps/x.deedmap"])(
  "%s, deleted, takes nothing along of the projects beside it and below",
  (map) => {
    const living = ["/outbox/deedmaps/a/a.deedmap", map.replace("x.", "xy.")].map((path) => `dm.view:${path}`);
    const own = [`dm.view:${map}`, `next.timeline:${map.replace(/deedmap$/, "chain")}`];
    expect(keptWith({ MERRO: true }, map, [...own, ...living])).toEqual(living);
  },
);
