import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished } from "vitest";

/** A folder of the running test's own. It goes with the test, also when that writes to its last moment. */
export async function ownFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), "corvane-test-"));
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }));
  return folder;
}
