import { mkdir, mkdtemp, readdir, rm, stat, utimes, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build } from "vite";
import { afterAll, beforeAll, expect, test } from "vitest";
import { besideTheLast } from "./page-plugins.mjs";

let root: string;
beforeAll(async () => {
  root = await mkdtemp(join(tmpdir(), "page-plugins-"));
  await mkdir(join(root, "public"));
  await writeFile(join(root, "index.html"), '<script type="module" src="./main.js"></script>');
  await writeFile(join(root, "main.js"), 'onclick = () => import("./later.js");');
});
afterAll(() => rm(root, { recursive: true }));

test("a page that is open while Corvane is updated still finds its code, until the update after that", async () => {
  const [first] = await builtADayLater("first");
  expect(await builtADayLater("second")).toEqual(expect.arrayContaining([first, "second.json"]));
  const files = await builtADayLater("third");
  expect(files).toHaveLength(3);
  expect(files).not.toContain(first);
});

/** What a page fetches later, and a file that the build only copies. */
async function builtADayLater(name: string): Promise<string[]> {
  const dist = join(root, "dist");
  const files = async () => (await readdir(dist, { recursive: true }).catch(() => [])).sort();
  for (const file of await files()) {
    const dayBefore = (await stat(join(dist, file))).mtimeMs / 1000 - 86400;
    await utimes(join(dist, file), dayBefore, dayBefore);
  }
  await rm(join(root, "public"), { recursive: true });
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
  return (await files()).filter((file) => /later|json/.test(file));
}
