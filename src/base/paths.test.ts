import { expect, test } from "vitest";
import { finderAmong, joinPath } from "./paths";

test.each([
  ["/outbox/deedmaps/job", "job.chain", "/outbox/deedmaps/job/job.chain"],
  ["/outbox/deedmaps/job", "../../library/x.pdf", "/outbox/library/x.pdf"],
  ["/a", "../../x", "/x"],
  ["/a", "/b/./c", "/b/c"],
  ["C:/jobs/j1", "../lib/x.pdf", "C:/jobs/lib/x.pdf"],
  ["C:/jobs", "../../x", "C:/x"],
])("from %s, %s is %s", (dir, path, whole) => {
  expect(joinPath(dir, path)).toBe(whole);
});

test("a file is found as a Mac finds it, and none is guessed", () => {
  const find = finderAmong(["Scans/Howe.PDF", "Pen\u0303a.pdf", "Plan.pdf", "plan.pdf"]);
  expect(["scans/howe.pdf", "Peña.pdf", "plan.pdf"].map(find)).toEqual([
    "Scans/Howe.PDF",
    "Pen\u0303a.pdf",
    "plan.pdf",
  ]);
  expect(["PLAN.pdf", "Pena.pdf"].map(find)).toEqual([undefined, undefined]);
});
