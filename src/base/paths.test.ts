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

test("a file is found however its accents are written, and none is taken for another", () => {
  const find = finderAmong(["Pen\u0303a.pdf", "deed.pdf"]);
  expect(["Peña.pdf", "deed.pdf", "Pena.pdf", "Deed.pdf"].map(find)).toEqual([
    "Pen\u0303a.pdf",
    "deed.pdf",
    undefined,
    undefined,
  ]);
});
