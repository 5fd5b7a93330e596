// npm run samples: makes the starter job's files afresh, in place of those that are there.
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { build } from "vite";

/**
 * Resolved from this script's own folder, so it means samples/ whatever directory the command is
 * run from.
 */
const SAMPLES = resolve(import.meta.dirname, "..");
/**
 * The bundle is built in the system's temporary folder, so nothing of it lands among the samples.
 */
const built = mkdtempSync(join(tmpdir(), "corvane-samples-"));
try {
  await build({
    configFile: false,
    logLevel: "warn",
    root: resolve(SAMPLES, ".."),
    ssr: { noExternal: true },
    build: {
      ssr: "samples/make/main.ts",
      outDir: built,
      emptyOutDir: true,
      rolldownOptions: { output: { entryFileNames: "main.mjs" } },
    },
  });
  const { starterJob } = await import(pathToFileURL(join(built, "main.mjs")).href);
  // All the files are held in memory before any folder is removed, so a failed build or job leaves
  // the old samples standing.
  const files = starterJob();
  // Whole top folders go, so a file that is no longer made does not linger; anything put there by
  // hand goes too.
  for (const folder of new Set([...files.keys()].map((path) => path.split("/")[0]))) {
    rmSync(join(SAMPLES, folder), { recursive: true, force: true });
  }
  for (const [path, bytes] of files) {
    mkdirSync(dirname(join(SAMPLES, path)), { recursive: true });
    writeFileSync(join(SAMPLES, path), bytes);
  }
  console.log(`Made ${files.size} files in samples/.`);
} finally {
  rmSync(built, { recursive: true, force: true });
}
