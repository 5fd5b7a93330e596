// npm run guide: prints the guide that Help opens, with pictures of the program as it is now, and takes the README's.
// The starter job's deeds are set in the Liberation fonts: without them their letters run into each other.
import { spawn } from "node:child_process";
import { cp, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { chromium } from "playwright-core";
import { buildAll } from "../scripts/build.mjs";
import { findChromium } from "../scripts/chromium.mjs";
import { needChromium } from "../scripts/prepare.mjs";
import { takePictures, takeWorkspace } from "./pictures.mjs";
import { GUIDE } from "./plugin.mjs";

const HERE = import.meta.dirname;

needChromium();
await buildAll(["full"], [""]);
const work = await mkdtemp(join(tmpdir(), "corvane-guide-"));
const settings = { CORVANE_PORT: "0", CORVANE_PROJECTS: join(work, "projects"), CORVANE_TOKEN: "" };
const server = spawn(process.execPath, ["dist/server/main.mjs"], { env: { ...process.env, ...settings } });
const browser = await chromium.launch({ executablePath: findChromium() });
try {
  const page = await browser.newPage({ viewport: { width: 1240, height: 780 }, deviceScaleFactor: 1.5 });
  await page.goto(await addressOf(server));
  await takePictures(page, work);
  const large = await browser.newPage({ viewport: { width: 1680, height: 1000 } });
  await large.goto(page.url());
  await takeWorkspace(large, join(HERE, "../docs/workspace.png"));
  for (const file of ["guide.html", "guide.css"]) await cp(join(HERE, file), join(work, file));
  await page.goto(pathToFileURL(join(work, "guide.html")).href);
  await page.pdf({ path: GUIDE, preferCSSPageSize: true, printBackground: true, tagged: true, outline: true });
  console.log(`Printed ${GUIDE}`);
} finally {
  await browser.close();
  server.kill();
  await rm(work, { recursive: true, force: true, maxRetries: 3 });
}

/** The server says where it is once it listens. */
function addressOf({ stdout, stderr }) {
  return new Promise((resolve, reject) => {
    stdout.on("data", (text) => {
      const address = /http:\S+/.exec(text);
      if (address) resolve(address[0]);
    });
    stderr.on("data", (text) => reject(new Error(String(text))));
  });
}
