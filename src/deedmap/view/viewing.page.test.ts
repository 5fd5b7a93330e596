import { afterEach, beforeEach, expect, test } from "vitest";
import "../../page/styles/index.css";
import { create } from "../deedmap";
import { madeUpStore, squareLot } from "../made-up-store.fixture";

beforeEach(() => localStorage.clear());
afterEach(() => document.body.replaceChildren());

test("a view chosen while a sheet still loads stays when it has", async () => {
  const picture = new OffscreenCanvas(4000, 3000);
  picture.getContext("2d"); // without one there is nothing to write
  const url = URL.createObjectURL(await picture.convertToBlob());
  const sheet = { id: "sheet", type: "raster", src: "sheet.png", visible: true, placement: { e: 0, n: 0, scale: 1 } };
  const store = madeUpStore(
    { "a.deedmap": { layers: [sheet, squareLot()] } },
    { sheet: { path: "sheet.png", name: "sheet.png", mime: "image/png", url } },
  );
  const root = document.body.appendChild(document.createElement("div"));
  root.style.height = "600px";
  const map = create(root, store.deps);
  await map.open("a.deedmap");
  expect(map.frameLayer("lots")).toBe(true);
  const chosen = map.view;
  await expect.poll(() => map.layerSource("sheet")?.w).toBe(4000);
  await new Promise(requestAnimationFrame);
  expect(map.view).toEqual(chosen);
});
