import { expect, test } from "vitest";
import { editionOf, type Surroundings } from "./edition";

const merro = { name: "Merro", agent: "a1" };
const all = { desktop: false, viaShell: false, agent: true, editing: true };

test.each<[string, Surroundings, string]>([
  ["the firm's server's page", { ...all, build: {} }, "EDITS MERRO CHAT"],
  ["the offline copy", { ...all, build: { offline: true } }, "OFFLINE EDITS MERRO_SIGNIN CHAT"],
  ["the Viewer", { ...all, build: { offline: true, viewer: true } }, "OFFLINE VIEWER"],
  [
    "the desktop app on the agent's projects",
    { ...all, desktop: true, viaShell: true, build: { offline: true, desktop: true, merro } },
    "OFFLINE DESKTOP EDITS MERRO_DESK MERRO CHAT",
  ],
  ["a copy built without the agent", { ...all, agent: false, build: {} }, "EDITS"],
])("%s", (_, surroundings, flags) => {
  const edition = Object.entries(editionOf(surroundings));
  expect(edition.flatMap(([flag, holds]) => (holds ? [flag] : [])).join(" ")).toBe(flags);
});
