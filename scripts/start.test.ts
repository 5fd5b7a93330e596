import { spawnSync } from "node:child_process";
import { once } from "node:events";
import { cpSync, mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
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
