import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { keep, kept } from "../../base";
import { takePlace } from "./place";
import { createSettings } from "./settings";

const COPY = { map: "/merro-copy/1-howe/howe.deedmap", title: "Howe", at: 1, agent: "", agentId: "", from: "/a" };
const storage = { merroCopy: { has: (path: string) => path.startsWith("/merro-copy/") } };

const storageOf = () => {
  const texts = new Map<string, string>();
  return {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => void texts.set(key, text),
    removeItem: (key: string) => void texts.delete(key),
  };
};
beforeEach(() => {
  vi.stubGlobal("localStorage", storageOf());
  vi.stubGlobal("sessionStorage", storageOf());
});
afterEach(() => vi.unstubAllGlobals());

/** Starts the app's page on the device's projects or the agent's; answers what it opens. */
function start(where: "device" | "merro"): unknown {
  const edition = { DESKTOP: true, MERRO_DESK: where === "merro" };
  const { copy, waits } = takePlace({ edition, settings: createSettings(), storage });
  return waits ? "waits" : copy ? "the copy" : lastMap();
}
const lastMap = () => kept<string | null>("corvane.dm.last", null);
const open = (map: string) => keep("corvane.dm.last", map);

test("the device's projects and the agent's each have their own last map", () => {
  open("/d");
  expect(start("merro")).toBeNull();
  open("/m");
  createSettings().set("merroLeft", true);
  expect([start("device"), start("merro")]).toEqual(["/d", "/m"]);
});

test("while the agent isn't connected its project waits, however often the app starts, and comes back with it", () => {
  start("merro");
  open("/m");
  expect([start("device"), start("device"), start("merro")]).toEqual(["waits", "waits", "/m"]);
  createSettings().set("merroCopy", COPY);
  expect([start("device"), lastMap(), start("device"), start("merro")]).toEqual([
    "the copy",
    COPY.map,
    "the copy",
    "/m",
  ]);
});

test("the app signs in by itself once a run, unless the owner left the agent", () => {
  const signsIn = () =>
    takePlace({ edition: { DESKTOP: true, MERRO_DESK: false }, settings: createSettings(), storage }).signsIn;
  expect([signsIn(), signsIn()]).toEqual([true, false]);
  vi.stubGlobal("sessionStorage", storageOf());
  createSettings().set("merroLeft", true);
  expect(signsIn()).toBe(false);
});
