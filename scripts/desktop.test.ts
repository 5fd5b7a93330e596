import { readdirSync, readFileSync } from "node:fs";
import { isBuiltin } from "node:module";
import { join, resolve } from "node:path";
import { expect, test } from "vitest";

const APP = resolve(import.meta.dirname, "../dist/desktop");
const read = (file: string) => readFileSync(join(APP, file), "utf8");

test("the desktop app's folder holds the app, its pages and nothing that gives anything away", () => {
  const files = readdirSync(APP, { recursive: true })
    .map((name) => `${name}`.replaceAll("\\", "/"))
    .sort();
  const isAState = (file: string) => /^app\/places\/(?!index)/.test(file);
  expect(files.filter((file) => !isAState(file))).toEqual([
    "THIRD-PARTY-NOTICES.txt",
    "app",
    "app/Corvane-Viewer.html",
    "app/Corvane-preview.html",
    "app/Corvane.html",
    "app/icon.png",
    "app/places",
    "app/places/index.json",
    "main.cjs",
    "package.json",
    "preload.cjs",
  ]);
  const page = read("app/Corvane.html");
  expect(page).toContain("window.CORVANE_BUILD = {"); // where the app adds what it is
  for (const text of [page, read("main.cjs"), read("preload.cjs")])
    expect(text).not.toMatch(/sourceMappingURL=(?!data:)/);
  expect(page).not.toContain("speech-worker");
  expect(read("THIRD-PARTY-NOTICES.txt")).toContain("pdfjs-dist");
});

test("the bridge's script needs nothing beside the platform, and the app nothing beside Node.js", () => {
  const needed = (file: string) => [...read(file).matchAll(/\brequire\("([^"]+)"\)/g)].map(([, name]) => name);
  expect(new Set(needed("preload.cjs"))).toEqual(new Set(["electron"]));
  const others = needed("main.cjs").filter((name) => name !== "electron" && !isBuiltin(name));
  expect(others).toEqual(["supports-color"]); // a logger tries it, and does without
});
