import { expect, test } from "vitest";
import { depth } from "./json";
import { looksLikePath, normPath, relPath, safeName, winBad, zipNorm } from "./paths";

test.each([
  ["/outbox/deedmaps/job", "../../library/a.pdf", "/outbox/library/a.pdf"],
  ["/outbox", "C:\\jobs\\x.pdf", "C:/jobs/x.pdf"],
  ["/outbox", "\\\\srv\\share\\y.pdf", "/srv/share/y.pdf"],
  ["/a/b", "/../../x", "/x"],
  ["C:/jobs", "../../../x", "C:/x"],
  ["/a", "b\\c", "/a/b\\c"],
])("from %s, %s is %s", (dir, src, path) => {
  expect(normPath(dir, src)).toBe(path);
});

test("package paths never climb above the top", () => {
  expect(zipNorm("/a/../../b/./c")).toBe("b/c");
  expect(relPath("deedmaps/job", "library/a.pdf")).toBe("../../library/a.pdf");
  expect(relPath("deedmaps/job", "deedmaps/job/linked/x.pdf")).toBe("linked/x.pdf");
  expect(relPath("a/b", "a/b")).toBe("../b");
});

test("safe names stay inside their package, and Windows takes them", () => {
  for (const name of ["", "/x", "a//b", "a/./b", "a/../b", "a/", "a\0b", undefined]) {
    expect(safeName(name), String(name)).toBe(false);
  }
  expect(safeName("deedmaps/job/x.pdf")).toBe(true);
  for (const name of ["a:b", "x/con", "Lpt1.pdf", "a./b", "b ", "what?"]) expect(winBad(name), name).toBe(true);
  expect(winBad("deedmaps/console/com.pdf")).toBe(false);
});

test.each([
  [true, ["/home/x/deed.pdf", "../scans/a b.pdf", "scans/deed.pdf", "C:/deeds/1.pdf", "./deed"]],
  [
    false,
    [
      "deed.pdf",
      "/s/ John Howe",
      "/s/J.Howe",
      "Book 12/34",
      "Bk. 12/34, Pg. 5",
      "https://deeds.example/a.pdf",
      "www.deeds.example/a.pdf",
      "//me:secret@host/a.pdf",
      "C:\\deeds\\1.pdf",
      "",
      7,
    ],
  ],
])("sources that are paths: %s", (isPath, sources) => {
  for (const source of sources) expect(looksLikePath(source), String(source)).toBe(isPath);
});

test("nesting is measured without recursion", () => {
  const nested = (levels: number) => JSON.parse("[".repeat(levels) + "]".repeat(levels));
  expect(depth(nested(64), 64)).toBe(0);
  expect(depth(nested(65), 64)).toBe(65);
  expect(depth({ a: nested(50_000) }, 64)).toBe(65);
});
