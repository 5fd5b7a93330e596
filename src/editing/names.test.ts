import { expect, test } from "vitest";
import { sniff } from "./file-kind";
import { lotId, relPath } from "./new-names";

test.each([
  [" Lot 12/A ", "Lot-12-A-2"],
  ["--", "lot"],
  ["x".repeat(60), "x".repeat(48)],
])("a lot called %j gets an id of its own", (name, id) => {
  expect(lotId({ chain: "0.4", lines: [{ id: "Lot-12-A" }], events: [] }, name)).toBe(id);
});

test.each([
  ["/a/b", "/a/c/d.pdf", "../c/d.pdf"],
  ["/a/b/", "/a/b", "."],
  ["/a", "/a/b/c", "b/c"],
])("from %s to %s", (from, to, path) => {
  expect(relPath(from, to)).toBe(path);
});

test.each([
  [`${"\n".repeat(300)}%PDF-1.7`, "pdf"],
  [`${"\n".repeat(1020)}%PDF-1.7`, undefined],
  ["\x89PNG\r\n", "png"],
  ["II*\0", "tif"],
  ["<!doctype html>", undefined],
  ["", undefined],
])("a file is what its first bytes say", (text, ext) => {
  expect(sniff(Uint8Array.from(text, (letter) => letter.charCodeAt(0)))?.ext).toBe(ext);
});
