import { expect, test } from "vitest";
import { CorvaneProject } from "../../store";
import { kindOf, mimeOf, outsideCount } from "./words";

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
