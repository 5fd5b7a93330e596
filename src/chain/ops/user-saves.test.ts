import { createHash } from "node:crypto";
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { EventRecord } from "../types";
import { deedIdentity, userMarkCounts, userMarkDigest, userSavesOf } from "./user-saves";

let folder: string;
let chain: string;
const saves = () => join(folder, "saves");
const digest = (text: string) => createHash("sha256").update(text).digest("hex");

beforeEach(() => {
  folder = realpathSync(mkdtempSync(join(tmpdir(), "saves-")));
  chain = join(folder, "job.chain");
  mkdirSync(saves());
  writeFileSync(chain, "{}");
  vi.stubEnv("CORVANE_USER_SAVES", saves());
  vi.stubEnv("CORVANE_USER_SAVES_DIR", "/nowhere");
});

afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

function record(text: string): void {
  writeFileSync(join(saves(), `${digest(chain)}.json`), text);
}

test("a mark on the user counts when a save of theirs set it", (context) => {
  context.skip(process.platform === "win32", "few may make links there");
  const mark = digest('["placed","bp:1-2|\\"Ødegård\\"\\n",""]');
  record(JSON.stringify({ v: 4, notes: { a: 1 }, revs: ["3"], marks: [mark] }));
  const link = join(folder, "link.chain");
  symlinkSync(chain, link);
  const parts = ['bp:1-2|"Ødegård"\n', null];
  expect(userMarkDigest("placed", parts)).toBe(mark);
  expect(userMarkCounts(link, "placed", parts)).toBe(true);
  expect(userMarkCounts(chain, "placed", ["bp:1-2"])).toBe(false);
  expect(userMarkCounts(null, "placed", parts)).toBe(false);
  expect(userSavesOf(chain)).toEqual({
    notes: { a: 1 },
    revs: [3],
    marks: new Set([mark]),
    missing: false,
    older: false,
  });
});

test("where no record is kept, every mark on the user is theirs", () => {
  vi.stubEnv("CORVANE_USER_SAVES", "");
  vi.stubEnv("CORVANE_USER_SAVES_DIR", "");
  expect(userMarkCounts(chain, "placed", [])).toBe(true);
  expect(userSavesOf(chain)).toBeNull();
});

test("a record that can't be read counts nothing, and says so", () => {
  const missing = () => userSavesOf(chain)?.missing;
  expect(missing()).toBe(false);
  record("{");
  expect(missing()).toBe(true);
  record("[]");
  expect(missing()).toBe(true);
  vi.stubEnv("CORVANE_USER_SAVES", join(folder, "gone"));
  expect(missing()).toBe(true);
  expect(userMarkCounts(chain, "placed", [])).toBe(false);
});

test("a record of an older form keeps its revisions alone", () => {
  record(JSON.stringify({ v: 3, notes: { a: 1 }, revs: [1], marks: ["x"] }));
  expect(userSavesOf(chain)).toEqual({ notes: {}, revs: [1], marks: new Set(), missing: false, older: true });
});

test("a deed is known by its book and page, else its id, with its date and parties", () => {
  const deed = { id: "a1", date: "1900", grantor: " John  ROE", grantee: "Day", instrument: { book: " 31 ", page: 7 } };
  expect(deedIdentity(deed as unknown as EventRecord)).toBe("bp:31-7|1900|john roe|day");
  expect(deedIdentity({ ...deed, line: "A", instrument: { book: "31" } })).toBe("id:a1|1900|john roe|day");
});
