import { spawnSync } from "node:child_process";
import { once } from "node:events";
import { cpSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { expect, test } from "vitest";

test("npm start says that its port is taken before it installs or builds anything", async () => {
  const folder = mkdtempSync(join(tmpdir(), "corvane-")); // holds nothing that could be installed
  const other = createServer().listen(0, "127.0.0.1");
  try {
    cpSync(import.meta.dirname, join(folder, "scripts"), { recursive: true });
    await once(other, "listening");
    const { port } = other.address() as { port: number };
    const env = { ...process.env, CORVANE_HOST: "", CORVANE_PORT: String(port) };
    const { stderr } = spawnSync(process.execPath, [join(folder, "scripts/start.mjs")], { env });
    expect(String(stderr)).toContain(`Port ${port} is in use`);
  } finally {
    other.close();
    rmSync(folder, { recursive: true });
  }
});

test("all packages are installed, also those npm is set to leave out, and again only once some are missing", () => {
  const folder = mkdtempSync(join(tmpdir(), "corvane-"));
  const list = join(folder, "node_modules/.package-lock.json"); // npm's own, of what is there
  const packages = { "node_modules/vite": { integrity: "sha512-…" }, "node_modules/fsevents": { optional: true } };
  try {
    cpSync(import.meta.dirname, join(folder, "scripts"), { recursive: true });
    writeFileSync(join(folder, "package-lock.json"), JSON.stringify({ packages }));
    writeFileSync(join(folder, "npm"), '#!/bin/sh\necho "asked: $*"', { mode: 0o755 });
    writeFileSync(join(folder, "npm.cmd"), "@echo asked: %*"); // what Windows starts
    const env = { ...process.env, PATH: [folder, process.env.PATH].join(delimiter) };
    const ready = () => String(spawnSync(process.execPath, [join(folder, "scripts/ready.mjs")], { env }).stdout);
    expect(ready()).toMatch(/asked: "?ci.*--include=dev/);
    cpSync(join(folder, "package-lock.json"), list);
    expect(ready()).toBe("");
    writeFileSync(list, '{ "packages": {} }');
    expect(ready()).toMatch(/asked: "?ci/);
  } finally {
    rmSync(folder, { recursive: true });
  }
});
