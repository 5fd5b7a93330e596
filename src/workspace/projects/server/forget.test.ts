import { afterEach, expect, test, vi } from "vitest";
import { forgetProjects } from "./forget";

afterEach(() => vi.unstubAllGlobals());

async function forgotten(living: string[] | Error, { MERRO_DESK = true, copied = "gone", open = "other" } = {}) {
  const told: string[] = [];
  const forgetProjectDocuments = async (maps: string[]) => void told.push(`documents of ${maps}`);
  vi.stubGlobal("CorvaneDesktop", { forgetProjectDocuments });
  await forgetProjects(
    {
      edition: { MERRO_DESK },
      settings: { del: (key: string) => told.push(key), get: () => ({ from: copied }) },
      map: { path: open },
      list: async () => {
        if (living instanceof Error) throw living;
        return living.map((map) => ({ map }));
      },
      dropCopy: async (forGood: boolean) => void told.push(forGood ? "copy, for good" : "copy"),
    } as unknown as Parameters<typeof forgetProjects>[0],
    { maps: ["gone", "living", "gone", 7] },
  );
  return told;
}

test("what this device kept of a deleted project goes, and a living one at the same path keeps all", async () => {
  expect(await forgotten(["living"])).toEqual(["chat:gone", "copy", "documents of gone"]);
  expect(await forgotten(["living"], { open: "gone" })).toContain("copy, for good");
  expect(await forgotten(["living"], { copied: "living" })).toEqual(["chat:gone", "documents of gone"]);
  expect(await forgotten(["living"], { MERRO_DESK: false })).toEqual(["chat:gone"]);
});

test("nothing is forgotten while nobody can tell which projects live", async () => {
  expect(await forgotten(new Error("offline"))).toEqual([]);
});
