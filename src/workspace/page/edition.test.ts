import { expect, test } from "vitest";
import { editionOf, type Surroundings } from "./edition";

const merro = { name: "Merro", agent: "a1" };
const all = { bridge: null, viaShell: false, served: false, agent: true, browser: true, editing: true };

test.each<[string, Surroundings, string]>([
  ["the firm's server's page", { ...all, build: {}, served: true }, "EDITS MERRO CHAT BROWSER COSTS"],
  [
    "a trainer's server's page",
    { ...all, build: {}, served: true, serves: "trainer" },
    "EDITS MERRO CHAT BROWSER COSTS TRAINER",
  ],
  ["the offline copy", { ...all, build: { offline: true } }, "OFFLINE EDITS MERRO_SIGNIN CHAT"],
  ["the Viewer", { ...all, build: { offline: true, viewer: true } }, "OFFLINE VIEWER"],
  [
    "the desktop app on the agent's projects",
    { ...all, bridge: {}, viaShell: true, build: { offline: true, desktop: true, merro } },
    "OFFLINE DESKTOP EDITS MERRO_DESK MERRO CHAT BROWSER",
  ],
  ["a copy built without the agent", { ...all, agent: false, build: {} }, "EDITS"],
])("%s", (_, surroundings, flags) => {
  const edition = Object.entries(editionOf(surroundings));
  expect(edition.flatMap(([flag, holds]) => (holds ? [flag] : [])).join(" ")).toBe(flags);
});
