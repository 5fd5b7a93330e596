import { expect, test } from "vitest";
import { joinPath } from "./paths";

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
