// The magnetic declination of a place and year: node scripts/declination.mjs 41.5 -72.25 1725
import { resolve } from "node:path";
import { runnerImport } from "vite";

const source = resolve(import.meta.dirname, "../src/geometry/geomag.ts");
const { module } = await runnerImport(source, { configFile: false, logLevel: "error" });
const { line, status } = answer(process.argv.slice(2));
console.log(line);
process.exitCode = status;

function answer(args) {
  try {
    return module.answerCommand(args);
  } catch (error) {
    return { line: JSON.stringify({ error: error.message }), status: 1 }; // a copy without the models
  }
}
