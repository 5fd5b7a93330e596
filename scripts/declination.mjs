// The magnetic declination of a place and year: node scripts/declination.mjs 41.5 -72.25 1725
import { resolve } from "node:path";
import { createServer } from "vite";

const quiet = { configFile: false, logLevel: "error", optimizeDeps: { noDiscovery: true } };
const source = await createServer({ ...quiet, appType: "custom", server: { middlewareMode: true, ws: false } });
const module = await source.ssrLoadModule(resolve(import.meta.dirname, "../src/geometry/geomag.ts"));
const { line, status } = await answer(process.argv.slice(2));
await source.close();
console.log(line);
process.exitCode = status;

async function answer(args) {
  try {
    return await module.answerCommand(args);
  } catch (error) {
    return { line: JSON.stringify({ error: error.message }), status: 1 }; // a copy without the models
  }
}
