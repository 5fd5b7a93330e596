import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const NAMES = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "chrome"];

/** The browser that the tests drive: the one CORVANE_CHROMIUM names, else the first on the path. */
export function findChromium(env = process.env) {
  if (env.CORVANE_CHROMIUM) return env.CORVANE_CHROMIUM;
  for (const folder of (env.PATH ?? "").split(delimiter)) {
    for (const name of NAMES) {
      const file = join(folder, name);
      if (existsSync(file)) return file;
    }
  }
  return undefined;
}

/** Only what hangs takes so long. Playwright's own limits are half a minute, which a busy machine takes for a step. */
export const PATIENCE_MS = 120_000;

/** The browser that the tests drive, each step with that patience. */
export async function startChromium(args = []) {
  const { chromium } = await import("playwright-core");
  const browser = await chromium.launch({ executablePath: findChromium(), timeout: PATIENCE_MS, args });
  browser.on("context", (context) => context.setDefaultTimeout(PATIENCE_MS));
  return browser;
}
