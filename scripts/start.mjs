// npm start: installs what is missing, builds the page, and serves it with the firm's projects from a folder.
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { needFreePort, needNode, needPackages, ROOT } from "./prepare.mjs";

needNode();
await needFreePort();
needPackages();
console.log("Building Corvane…");
const { buildAll } = await import("./build.mjs");
await buildAll(["full"], [""]);

process.env.CORVANE_PAGE ??= join(ROOT, "dist/full");
process.env.CORVANE_SAMPLES ??= join(ROOT, "samples");
process.env.CORVANE_PROJECTS ??= join(ROOT, "projects");
await import(pathToFileURL(join(ROOT, "dist/server/main.mjs")).href);
