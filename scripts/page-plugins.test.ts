import fs from "node:fs";
import { mkdir, mkdtemp, readdir, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build } from "vite";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { besideTheLast } from "./page-plugins.mjs";

let root: string;
beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), "page-plugins-"));
  await writeFile(join(root, "index.html"), '<script type="module" src="./main.js"></script>');
  await writeFile(join(root, "main.js"), 'onclick = () => import("./later.js");');
});
afterEach(() => rm(root, { recursive: true }));

test("a page that is open while Corvane is updated still finds its code, until the update after that", async () => {
  const [first] = await built("first");
  await built("second");
  const files = await built("second"); // started once more, it wasn't updated
  expect(files).toEqual(expect.arrayContaining([first, "second.json"]));
  expect(files).toHaveLength(3);
  const later = await built("third");
  expect(later).toHaveLength(3);
  expect(later).not.toContain(first);
});

test("a new page is whole where its files seem older than the build, as on Windows or on a disk whose clock is behind", async () => {
  const copy = vi.spyOn(fs, "copyFileSync").mockImplementation((from, to) => {
    fs.writeFileSync(to, fs.readFileSync(from));
    fs.utimesSync(to, 1, 1);
  });
  expect(await built("first")).toContain("first.json");
  expect(copy).toHaveBeenCalled();
  copy.mockRestore();
});

test("what a full disk cut short of the list stops no later build", async () => {
  const [first] = await built("first");
  await writeFile(join(root, "dist.json"), '[["assets/');
  expect(await built("second")).toEqual(expect.arrayContaining([first, "second.json"]));
});

/** What a page fetches later, and a file that the build only copies. */
async function built(name: string): Promise<string[]> {
  await rm(join(root, "public"), { recursive: true, force: true });
  await mkdir(join(root, "public"));
  await writeFile(join(root, "public", `${name}.json`), "{}");
  await writeFile(join(root, "later.js"), `export const name = "${name}";`);
  await build({
    root,
    configFile: false,
    logLevel: "silent",
    plugins: [besideTheLast()],
    build: { emptyOutDir: false },
  });
  return (await readdir(join(root, "dist"), { recursive: true })).filter((file) => /later|json/.test(file)).sort();
}
