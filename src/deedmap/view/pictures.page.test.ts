import { afterEach, expect, test, vi } from "vitest";
import "../../page/styles/index.css";
import { createContext } from "../context";
import { madeUpStore } from "../made-up-store.fixture";

afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

test("a kept picture moves with the map, and is painted again when a zoom has come to rest or the layer changes", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
  const root = document.body.appendChild(document.createElement("div"));
  root.style.height = "400px";
  const map = createContext(root, madeUpStore({}).deps);
  const { canvas } = map.els;
  const layer = {};
  const place = { e: 1000, n: 500, rotation: 30 };
  let model = {};

  const paint = vi.fn(() => {
    const [x, y] = map.toScreen(1000, 500);
    map.surface.fillRect(x - 5, y - 5, 10, 10);
  });
  const paintFrame = () => {
    canvas.width = map.size().w;
    canvas.height = map.size().h;
    map.pictures.draw(layer, [model], place, () => ({ paint }));
  };
  Object.assign(map, { painting: { paintFrame } });
  const look = async (e: number, k = 1) => {
    map.st.view = { e, n: 500, k };
    map.draw();
    await new Promise(requestAnimationFrame);
  };
  const rest = async () => {
    vi.advanceTimersByTime(250);
    await new Promise(requestAnimationFrame);
  };
  const inked = () => {
    const [x, y] = map.toScreen(1000, 500);
    return map.surface.getImageData(x, y, 1, 1).data[3];
  };

  await look(1000);
  for (const e of [1010, 1020, 1040]) {
    await look(e);
    expect(inked()).toBe(255);
  }
  await rest();
  await look(1040, 1.1);
  await look(1040, 1.2);
  expect(inked()).toBe(255);
  expect(paint).toHaveBeenCalledTimes(1);
  await rest();
  expect(paint).toHaveBeenCalledTimes(2);
  model = {};
  await look(1040, 1.2);
  expect(paint).toHaveBeenCalledTimes(3);
});
