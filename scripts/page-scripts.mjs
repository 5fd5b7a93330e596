// Bundles the scripts that the desktop app runs inside visited pages, and the one that it runs in a thread beside its own,
// each to one text in a folder that git ignores.
import { mkdir, readFile, writeFile } from "node:fs/promises";
import { dirname, join, resolve } from "node:path";
import { build } from "vite";

const ROOT = resolve(import.meta.dirname, "..");
const PAGE = join(ROOT, "src/desktop/web/page");
const FACTS = join(ROOT, "src/desktop/web/facts");

/** Each script's module, and the function that it gives the page. */
const SCRIPTS = {
  fees: ["fee-boxes.ts", "feeBoxes"],
  recorder: ["recorder.ts", "recorder"],
  pairs: ["pairs.ts", "pairs"],
};

export async function buildPageScripts() {
  for (const [name, [module, given]] of Object.entries(SCRIPTS)) {
    await keep(join(PAGE, "generated", `${name}.js`), await pageScript(module, given));
  }
  await keep(join(FACTS, "generated/worker.js"), await workerScript(join(FACTS, "worker.ts")));
}

async function keep(file, text) {
  await mkdir(dirname(file), { recursive: true });
  const old = await readFile(file, "utf8").catch(() => "");
  if (old !== text) await writeFile(file, text);
}

/** A module of `page/` with all that it uses, as a text that declares the named function. */
export async function pageScript(module, given) {
  const [{ output }] = await build({
    configFile: false,
    logLevel: "warn",
    root: ROOT,
    build: {
      write: false,
      minify: false, // whoever looks for a fault in a page reads it there
      target: "es2022",
      lib: { entry: join(PAGE, module), formats: ["iife"], name: `${given}Parts` },
    },
  });
  return `${output[0].code.trim()}\nconst ${given} = ${given}Parts.${given};\n`;
}

async function workerScript(module) {
  const { output } = await build({
    configFile: false,
    logLevel: "warn",
    root: ROOT,
    build: { write: false, ssr: module, rolldownOptions: { output: { format: "cjs" } } },
  });
  return output[0].code;
}

if (process.argv[1] === import.meta.filename) await buildPageScripts();
