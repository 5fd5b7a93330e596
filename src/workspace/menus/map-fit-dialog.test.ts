import { expect, test } from "vitest";
import { MapFit } from "../../deedmap";
import { withOneMore } from "./map-fit-dialog";

test("a new class comes before the last, twice as wide as its neighbour", () => {
  const added = withOneMore(MapFit.DEFAULTS).at(-2);
  expect(added).toEqual({ name: "", corner_ft: 80, size_pct: 50 });
  expect(withOneMore([{ name: "All" }])[0]).toMatchObject({ corner_ft: 30, size_pct: 20 });
});
