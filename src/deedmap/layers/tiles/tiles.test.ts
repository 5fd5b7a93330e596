import { expect, test } from "vitest";
import { columnOf, latitudeOf, longitudeOf, rowOf, tileAddress, zoomFor } from "./grid";

test("a metre a pixel at 60° north takes zoom 16, and no finer than the provider has", () => {
  expect([zoomFor(1, 60, 19), zoomFor(0.01, 60, 19), zoomFor(1e9, 60, 19)]).toEqual([16, 19, 0]);
});

test("places and tiles agree both ways", () => {
  const [column, row] = [columnOf(-71.2, 16), rowOf(42.7, 16)];
  expect([Math.floor(column), Math.floor(row)]).toEqual([19806, 24155]);
  expect([longitudeOf(column, 16), latitudeOf(row, 16)]).toEqual([expect.closeTo(-71.2, 9), expect.closeTo(42.7, 9)]);
});

test("beyond the 180th meridian the world comes again", () => {
  expect([-1, 4, 5].map((column) => tileAddress("/{z}/{y}/{x}", 2, column, 1))).toEqual(["/2/1/3", "/2/1/0", "/2/1/1"]);
});
