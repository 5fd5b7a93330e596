// What the commands make sure of before they begin. Plain Node.js: nothing is installed yet.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { once } from "node:events";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { join, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import { findChromium } from "./chromium.mjs";

// An old Node.js knows no import.meta.dirname, and must get as far as the sentence that says it is too old.
export const ROOT = resolve(fileURLToPath(import.meta.url), "../..");
const STAMP = join(ROOT, "node_modules", ".corvane-installed");

/** Ends the command with one sentence that says what to do. */
export function stop(sentence) {
  console.error(`\n${sentence}`);
  process.exit(1);
}

export function run(command, args, options = {}) {
  const { status, error } = spawnSync(command, args, { cwd: ROOT, stdio: "inherit", ...options });
  return !error && status === 0;
}

export function needNode() {
  const [major, minor] = process.versions.node.split(".").map(Number);
  if (major > 20 || (major === 20 && minor >= 19)) return;
  stop(
    `Corvane needs Node.js 20.19 or newer, and this is ${process.versions.node}. Install a newer one and try again.`,
  );
}

/** The server says this itself, but only once all is built. Whatever else is wrong with its address is left to it. */
export async function needFreePort() {
  const port = Number(process.env.CORVANE_PORT || 4270);
  const host = process.env.CORVANE_HOST || "127.0.0.1";
  const probe = createServer();
  try {
    await once(probe.listen({ port, host }), "listening");
    probe.close();
  } catch ({ code }) {
    if (code !== "EADDRINUSE") return;
    stop(`Port ${port} is in use, perhaps by another Corvane. Close that one, or set CORVANE_PORT to another number.`);
  }
}

/** Installs the packages when there are none, or when the lock file changed since. */
export function needPackages() {
  const lock = createHash("sha256")
    .update(readFileSync(join(ROOT, "package-lock.json")))
    .digest("hex");
  if (existsSync(STAMP) && readFileSync(STAMP, "utf8") === lock) return;
  console.log("Installing Corvane's packages…");
  if (!run("npm", ["ci", "--no-audit", "--no-fund", "--loglevel=error"], { shell: process.platform === "win32" })) {
    stop("The packages couldn't be installed. Check the connection to the npm registry and try again.");
  }
  writeFileSync(STAMP, lock);
}

/** The tests drive a real Chromium: the one that is there, else the system's package. */
export function needChromium() {
  const named = process.env.CORVANE_CHROMIUM;
  if (named && !existsSync(named)) {
    stop(
      `There is no file ${named}, which CORVANE_CHROMIUM names. Name another, or none to use the first on the path.`,
    );
  }
  if (findChromium()) return;
  const advice =
    "Install Chromium (on Debian: apt-get install chromium) or name one in CORVANE_CHROMIUM, and try again.";
  if (process.platform !== "linux" || process.getuid?.() !== 0)
    stop(`The tests need Chromium, and none was found. ${advice}`);
  console.log("Installing Chromium for the tests…");
  const quiet = { stdio: ["ignore", "ignore", "inherit"], env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" } };
  run("apt-get", ["update", "-qq"], quiet);
  run("apt-get", ["install", "-y", "-qq", "--no-install-recommends", "chromium"], quiet);
  if (!findChromium()) stop(`Chromium couldn't be installed. ${advice}`);
}
