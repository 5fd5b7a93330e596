// node e2e/fake-agent/run.mjs: serves the built page with a stand-in for the agent, to try by hand. TRAINER=1 serves the
// trainer's edition; CORVANE_PORT and CORVANE_PROJECTS are as for the firm's server.
import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { build } from "vite";

const root = resolve(import.meta.dirname, "../..");
const outDir = mkdtempSync(join(tmpdir(), "corvane-fake-agent-"));
await build({
  configFile: false,
  logLevel: "warn",
  root,
  ssr: { noExternal: true },
  build: {
    ssr: "e2e/fake-agent/main.ts",
    emptyOutDir: true,
    outDir,
    rolldownOptions: { output: { entryFileNames: "main.mjs" } },
  },
});
process.chdir(root);
await import(pathToFileURL(join(outDir, "main.mjs")).href);
