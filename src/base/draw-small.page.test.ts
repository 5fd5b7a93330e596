import { expect, test } from "vitest";
import { drawSmall } from "./draw-small";
import { h } from "./element";

test("no line of a plan is lost as it is drawn small, also where a canvas leaves pixels out", () => {
  Reflect.deleteProperty(CanvasRenderingContext2D.prototype, "imageSmoothingQuality"); // as if it weren't heeded
  const plan = h("canvas", { width: 405, height: 805 });
  const lines = Array.from({ length: 8 }, (_, i) => i * 81); // each lies otherwise among the pixels that are looked at
  for (const y of lines) plan.getContext("2d")!.fillRect(0, y, 405, 1);
  for (const times of [8, 2, 4]) {
    const [w, high] = [405 / times, 805 / times];
    const surface = h("canvas", { width: Math.ceil(w), height: Math.ceil(high) }).getContext("2d")!;
    drawSmall(surface, plan, [0, 0, w, high]);
    const seen = lines.map((y) => surface.getImageData(25, Math.floor(y / times), 1, 1).data[3]! > 20);
    expect(seen).toEqual(lines.map(() => true));
  }
});

test("where a surface has two pixels for each of its units, as on a fine screen, a plan is drawn with all of them", () => {
  Reflect.deleteProperty(CanvasRenderingContext2D.prototype, "imageSmoothingQuality");
  const plan = h("canvas", { width: 400, height: 400 });
  for (let x = 0; x < 400; x += 16) plan.getContext("2d")!.fillRect(x, 0, 8, 400);
  const [fine, plain] = [1, 2].map((size) => {
    const surface = h("canvas", { width: 100, height: 100 }).getContext("2d")!;
    surface.scale(2 / size, 2 / size);
    drawSmall(surface, plan, [0, 0, 50 * size, 50 * size]);
    return surface.getImageData(0, 0, 100, 100).data;
  });
  expect(fine).toEqual(plain);
});
