/*
 * Runs withLock on real files in a new temporary folder for each test, and looks at the lock file
 * beside the chain during and after the work. A lock left by another run is imitated by a file
 * with a set modification time, and a rival process by writing over the lock file at the right
 * moment.
 */
import fs, { existsSync, mkdtempSync, readFileSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { withLock } from "./lock";

let folder: string;
let chain: string;
let lock: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "chain-lock-"));
  chain = join(folder, "job.chain");
  lock = `${chain}.lock`;
});

afterEach(() => rmSync(folder, { recursive: true }));

function leaveLock(ageMs: number): void {
  writeFileSync(lock, "1 2026-01-05T14:03:07.250Z\n");
  const at = new Date(Date.now() - ageMs);
  // Age is read from the file's time, not from the date in its line. Over 60,000 ms counts as
  // dead, so 61,000 is taken over and 10,000 is not.
  utimesSync(lock, at, at);
}

test("the lock stands while the work runs, also through a nested write, and goes however it ends", () => {
  withLock(chain, () => {
    const line = readFileSync(lock, "utf8");
    expect(line).toMatch(new RegExp(`^${process.pid} \\d{4}-.*Z\\n$`));
    expect(withLock(chain, () => 7)).toBe(7);
    expect(readFileSync(lock, "utf8")).toBe(line);
  });
  expect(() => withLock(chain, () => JSON.parse("{"))).toThrow(SyntaxError);
  expect(existsSync(lock)).toBe(false);
});

test("a dead run's lock is taken over, a living one's is waited for", () => {
  leaveLock(61_000);
  expect(withLock(chain, () => readFileSync(lock, "utf8"), 0)).toContain(`${process.pid} `);
  leaveLock(10_000);
  // 150 ms rounds to 0 s in the message.
  expect(() => withLock(chain, () => 1, 150)).toThrow(/for over 0 s, so nothing was written\. Run it again\.$/);
  expect(existsSync(lock)).toBe(true);
});

test("of two that find a dead run's lock, the slower leaves the faster's alone", () => {
  leaveLock(61_000);
  const rename = fs.renameSync;
  // The rival's line lands between the read and the rename, so removeLock moves aside a line it
  // never read and has to copy it back.
  vi.spyOn(fs, "renameSync").mockImplementationOnce((from, to) => {
    writeFileSync(lock, "2 faster\n");
    rename(from, to);
  });
  expect(() => withLock(chain, () => 1, 0)).toThrow("so nothing was written");
  expect(readFileSync(lock, "utf8")).toBe("2 faster\n");
});

test("work that was slower than its lock leaves the next writer's lock alone", () => {
  withLock(chain, () => writeFileSync(lock, "2 next\n"));
  expect(readFileSync(lock, "utf8")).toBe("2 next\n");
});
