import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { fnv1a } from "./hash";
import { host } from "./host";
import { sha256Hex } from "./ops/user-saves";

test("a tool's script is loaded at once, also one written as a module", () => {
  const folder = mkdtempSync(join(tmpdir(), "chain-"));
  try {
    const file = join(folder, "tool.mjs");
    writeFileSync(file, "export const answer = () => 42;");
    expect((host()!.load(file) as { answer(): number }).answer()).toBe(42);
  } finally {
    rmSync(folder, { recursive: true });
  }
});

test("digests agree with everyone else's", () => {
  expect(fnv1a("foobar")).toBe("bf9cf968");
  expect(sha256Hex("é")).toBe("4a99557e4033c3539de2eb65472017cad5f9557f7a0625a09f1c3f6e2ba69c4c");
});
