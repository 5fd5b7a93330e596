import { expect, test } from "vitest";
import { CorvaneProject } from "../../store";
import { bytesText, kindOf, mimeOf, outsideCount } from "./words";

test("a size is said in its own unit", () => {
  const sizes = [0, 1023, 1024, 1536, 100 * 1024, 1.5 * 2 ** 20, 3000 * 2 ** 40, -1, undefined];
  expect(sizes.map(bytesText)).toEqual(
    ["0 bytes", "1023 bytes", "1.0 KB", "1.5 KB", "100 KB", "1.5 MB", "3000 TB", "?", "?"], //
  );
});

test("a file's kind follows from its name's end, and nothing that runs is shown", () => {
  const told = ["plan.TIF", "lots.geojson", "notes.docx", "page.html", "pdf"].map((name) => [
    kindOf(name),
    mimeOf(name),
  ]);
  expect(told).toEqual([
    ["Document", "image/tiff"],
    ["Map data", "application/octet-stream"],
    ["File", "application/octet-stream"],
    ["File", "application/octet-stream"],
    ["File", "application/octet-stream"],
  ]);
});

test("a file outside the project counts once, however many deeds cite it", () => {
  const entry = (path: string, reason?: string) => ({ path, role: "document", ref: "event e1", reason });
  const missing = [entry("a", CorvaneProject.OUTSIDE), entry("a", CorvaneProject.OUTSIDE), entry("b")];
  expect(outsideCount({ missing })).toBe(1);
});
