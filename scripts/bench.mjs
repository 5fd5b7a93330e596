// npm run bench [name…]: runs what must stay fast, each measured beside a reference in the same run.
// bench/NAME.ts runs in Node.js, bench/NAME.page.ts in Chromium; both print their figures with console.log.
import { existsSync, mkdtempSync, readdirSync, rmSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { createServer } from "node:http";
import { tmpdir } from "node:os";
import { basename, extname, join } from "node:path";
import { needChromium, needNode, needPackages, ROOT, run } from "./prepare.mjs";

needNode();
needPackages();
const FOLDER = join(ROOT, "bench");
needPackages(FOLDER); // what the figures are measured against
const { build } = await import("vite");

const wanted = process.argv.slice(2);
const all = readdirSync(FOLDER).filter((name) => /^[a-z-]+(\.page)?\.ts$/.test(name));
const chosen = all.filter((name) => !wanted.length || wanted.includes(name.replace(/(\.page)?\.ts$/, "")));
for (const name of chosen) {
  console.log(`\n${name}`);
  const made = join(ROOT, "dist/bench", basename(name, ".ts"));
  if (name.endsWith(".page.ts")) await inChromium(name, made);
  else await inNode(name, made);
}

async function inNode(name, outDir) {
  await build({
    configFile: false,
    root: ROOT,
    logLevel: "warn",
    // What is built lies where bench/'s own packages aren't found.
    ssr: { noExternal: true, external: ["playwright-core"] },
    build: { ssr: join(FOLDER, name), outDir, minify: false },
  });
  if (!run(process.execPath, ["--expose-gc", join(outDir, name.replace(/ts$/, "js"))])) process.exitCode = 1;
}

/** The page says `done` in its title when it has printed everything. */
async function inChromium(name, outDir) {
  needChromium();
  const { chromium } = await import("playwright-core");
  const { findChromium, memoryOf } = await import("./chromium.mjs");
  await build({
    configFile: false,
    root: ROOT,
    logLevel: "warn",
    base: "./",
    build: {
      outDir,
      minify: false,
      cssCodeSplit: false,
      rolldownOptions: {
        input: join(FOLDER, name),
        output: { entryFileNames: "main.js", assetFileNames: "[name][extname]" },
      },
    },
  });
  const styles = existsSync(join(outDir, "style.css")) ? '<link rel="stylesheet" href="style.css" />' : "";
  const server = createServer(async ({ url }, answer) => {
    const path = new URL(url, "http://local").pathname;
    if (path === "/") {
      answer.setHeader("Content-Type", "text/html; charset=utf-8");
      return answer.end(`<!doctype html><link rel="icon" href="data:," />${styles}
        <body><script type="module" src="main.js"></script></body>`);
    }
    const types = {
      ".js": "text/javascript",
      ".mjs": "text/javascript",
      ".css": "text/css",
      ".wasm": "application/wasm",
    };
    answer.setHeader("Content-Type", types[extname(path)] ?? "application/octet-stream");
    await readFile(join(outDir, path)).then(
      (bytes) => answer.end(bytes),
      () => answer.writeHead(404).end(),
    );
  }).listen(0, "127.0.0.1");
  const profile = mkdtempSync(join(tmpdir(), "corvane-bench-")); // without one, saves would stay in memory
  const browser = await chromium.launchPersistentContext(profile, {
    executablePath: findChromium(),
    args: ["--js-flags=--expose-gc"],
    viewport: { width: 1440, height: 900 },
  });
  const page = await browser.newPage();
  page.on("console", (line) => console.log(line.text()));
  await page.exposeFunction("browserMemory", () => memoryOf(profile));
  const failed = new Promise((_, reject) => page.on("pageerror", reject));
  await page.goto(`http://127.0.0.1:${server.address().port}/`, { waitUntil: "commit" });
  const done = page.waitForFunction(() => document.title === "done", null, { timeout: 600_000 });
  await Promise.race([done, failed]).catch((error) => {
    console.error(error);
    process.exitCode = 1;
  });
  await browser.close();
  rmSync(profile, { recursive: true, force: true });
  server.close();
}
