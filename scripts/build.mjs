// Builds the page's editions and the firm's server into dist/. `npm run build full` builds only what `npm start` needs.
import { realpathSync } from "node:fs";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { build } from "vite";
import { buildDesktop } from "./desktop-app.mjs";
import { EDITIONS } from "./editions.mjs";
import { prepareGeodata } from "./geodata.mjs";
import { buildLand } from "./land.mjs";
import { NOTICES, noticesText } from "./notices.mjs";
import { buildPageScripts } from "./page-scripts.mjs";
import { ROOT } from "./prepare.mjs";

export async function buildAll(editions = Object.keys(EDITIONS), forms = ["", "-offline"]) {
  await prepareGeodata();
  await buildPageScripts();
  await buildLand();
  process.chdir(ROOT);
  await buildServer();
  for (const edition of editions) {
    for (const form of forms) await build({ mode: edition + form, logLevel: "warn" });
  }
}

async function buildServer() {
  await build({
    configFile: false,
    logLevel: "warn",
    ssr: { noExternal: true },
    build: {
      ssr: "server/main.ts",
      outDir: "dist/server",
      rolldownOptions: { output: { entryFileNames: "main.mjs" } },
    },
  });
  await writeFile(join("dist/server", NOTICES), await noticesText());
}

if (process.argv[1] && realpathSync(process.argv[1]) === import.meta.filename) {
  const [only] = process.argv.slice(2);
  await buildAll(only ? [only] : undefined, only ? [""] : undefined);
  if (!only) await buildDesktop(); // it packs the offline copies
  console.log("Built into dist/.");
}
