// Puts the desktop app together in dist/desktop, as its package holds it, from the built offline copies.
import { copyFile, cp, mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { build } from "vite";
import { NOTICES, noticesText } from "./notices.mjs";
import { ROOT } from "./prepare.mjs";

const OUT = join(ROOT, "dist/desktop");

/** The offline copy of each edition is the app's page. */
const PAGES = {
  "corvane.html": "Corvane.html",
  "corvane-viewer.html": "Corvane-Viewer.html",
  "corvane-preview.html": "Corvane-preview.html",
};

export async function buildDesktop() {
  await rm(OUT, { recursive: true, force: true });
  await mkdir(join(OUT, "app"), { recursive: true });
  for (const [from, to] of Object.entries(PAGES)) {
    await copyFile(join(ROOT, "dist/offline", from), join(OUT, "app", to));
  }
  await copyFile(join(ROOT, "src/desktop/icon.png"), join(OUT, "app/icon.png"));
  await cp(join(ROOT, "src/page/public"), join(OUT, "app"), { recursive: true }); // what a page reads beside itself
  await bundle("main.ts", "main.cjs");
  await bundle("preload.ts", "preload.cjs");
  const { version, description } = JSON.parse(await readFile(join(ROOT, "package.json"), "utf8"));
  const package_ = { name: "corvane", productName: "Corvane", version, description, main: "main.cjs" };
  await writeFile(join(OUT, "package.json"), `${JSON.stringify(package_, null, 2)}\n`);
  await writeFile(join(OUT, NOTICES), await noticesText());
}

/** One file each: a sandboxed preload script can load nothing beside it. */
async function bundle(entry, file) {
  await build({
    configFile: false,
    logLevel: "warn",
    root: ROOT,
    ssr: { noExternal: true, external: ["electron"] },
    build: {
      ssr: `src/desktop/${entry}`,
      outDir: OUT,
      emptyOutDir: false,
      rolldownOptions: { output: { format: "cjs", entryFileNames: file, codeSplitting: false } },
    },
  });
}
