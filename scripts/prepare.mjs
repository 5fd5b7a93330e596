// What the commands make sure of before they begin. Plain Node.js: nothing is installed yet.
import { spawnSync } from "node:child_process";
import { once } from "node:events";
import { accessSync, constants, existsSync, readFileSync } from "node:fs";
import { createServer } from "node:net";
import { join, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import { findChromium } from "./chromium.mjs";

// An old Node.js knows no import.meta.dirname, and must get as far as the sentence that says it is too old.
export const ROOT = resolve(fileURLToPath(import.meta.url), "../..");

/** Ends the command with one sentence that says what to do. */
export function stop(sentence) {
  console.error(`\n${sentence}`);
  process.exit(1);
}

/** Ctrl+C reaches the command too, and is left to it: npm puts things in order first, and would meet the next start. */
export function run(command, args, options = {}) {
  const leave = () => {};
  process.on("SIGINT", leave);
  const { status, error, signal } = spawnSync(command, args, { cwd: ROOT, stdio: "inherit", ...options });
  process.off("SIGINT", leave);
  if (signal === "SIGINT") process.kill(process.pid, signal);
  return !error && status === 0;
}

/** On Windows npm is a script, which only the shell starts, from one line. Given them apart, Node.js 24 warns of the words. */
export function npm(args, options) {
  if (process.platform !== "win32") return run("npm", args, options);
  return run(["npm", ...args.map((arg) => `"${arg}"`)].join(" "), [], { ...options, shell: true });
}

export function needNode() {
  const [major, minor] = process.versions.node.split(".").map(Number);
  if (major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19)) return;
  stop(
    `Corvane needs Node.js 20.19, or 22.12 or newer, and this is ${process.versions.node}. Install a newer one and try again.`,
  );
}

/** The server says this itself, but only once all is built. Whatever else is wrong with its address is left to it. */
export async function needFreePort() {
  const port = Number(process.env.CORVANE_PORT || 4270);
  const host = process.env.CORVANE_HOST?.trim() || "127.0.0.1";
  const probe = createServer();
  try {
    await once(probe.listen({ port, host }), "listening");
    probe.close();
  } catch ({ code }) {
    if (code !== "EADDRINUSE") return;
    stop(`Port ${port} is in use, perhaps by another Corvane. Close that one, or set CORVANE_PORT to another number.`);
  }
}

/** Vite finds no files where the path has one of these letters, and who started Corvane as root once owns what was built. */
function needFolder() {
  if (/[#?]/.test(ROOT))
    stop(`Corvane can't be built in ${ROOT}. Move it to where no folder has "#" or "?" in its name.`);
  const place = [join(ROOT, "dist"), ROOT].find(existsSync);
  try {
    accessSync(place, constants.W_OK);
  } catch {
    stop(`Corvane is built in its own folder, and you may not write to ${place}. Build it as that folder's owner.`);
  }
}

/** Installs a folder's packages, all of them and where the build looks for them, whatever npm is set to. */
export function needPackages(folder = ROOT) {
  needFolder();
  if (hasPackages(folder)) return;
  console.log("Installing Corvane's packages…");
  const all = ["--include=dev", "--include=optional", "--no-engine-strict", "--install-strategy=hoisted"];
  const quiet = ["--no-audit", "--no-fund", "--loglevel=error"];
  if (npm(["ci", ...all, ...quiet], { cwd: folder })) return;
  stop("Not all packages are there. Put right what npm says above, or the connection to its registry, and try again.");
}

/** Whether npm's own list of what is there has all that the lock file asks for; each system has its own optional ones. */
function hasPackages(folder) {
  const lists = ["package-lock.json", "node_modules/.package-lock.json"].map((file) => join(folder, file));
  if (!lists.every(existsSync)) return false;
  const [asked, there] = lists.map((list) => JSON.parse(readFileSync(list, "utf8")).packages);
  return Object.entries(asked).every(
    ([path, { integrity, optional }]) => optional || there[path]?.integrity === integrity,
  );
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
    "Install Chromium or Chrome (on Debian: apt-get install chromium) or name one in CORVANE_CHROMIUM, and try again.";
  if (process.platform !== "linux" || process.getuid?.() !== 0)
    stop(`The tests need Chromium, and none was found. ${advice}`);
  console.log("Installing Chromium for the tests…");
  const quiet = { stdio: ["ignore", "ignore", "inherit"], env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" } };
  run("apt-get", ["update", "-qq"], quiet);
  run("apt-get", ["install", "-y", "-qq", "--no-install-recommends", "chromium"], quiet);
  if (!findChromium()) stop(`Chromium couldn't be installed. ${advice}`);
}
