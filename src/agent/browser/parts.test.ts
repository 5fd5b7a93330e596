import { expect, test } from "vitest";
import { createBlocks } from "./blocks";
import { onPicture, onScreen, type Pressed } from "./keys";
import { roomFor } from "./placing";
import { needOf } from "./sessions";
import { stepFrom } from "./zoom";

test("a live stream reads the same wherever it is cut", () => {
  const stream =
    'data: {"seq":1}\n\n: still here\n\ndata: {"seq":\ndata: 2}\n\ndata: {bad}\n\n\ndata: {"seq":3}\n\ndata: {"se';
  for (let first = 0; first <= stream.length; first++) {
    for (const second of [first, first + 1, first + 7]) {
      const blocksIn = createBlocks();
      const parts = [stream.slice(0, first), stream.slice(first, second), stream.slice(second)];
      expect(parts.flatMap(blocksIn)).toEqual([{ seq: 1 }, { seq: 2 }, { seq: 3 }]);
    }
  }
});

const HELD = { C: "ctrlKey", M: "metaKey", A: "altKey", S: "shiftKey", G: "altGraph" } as const;
function pressed(keys: string): Pressed {
  const [key, held = ""] = keys.split(" ") as [string, string?];
  const none = { ctrlKey: false, metaKey: false, altKey: false, shiftKey: false };
  return { key, ...none, ...Object.fromEntries([...held].map((one) => [HELD[one as keyof typeof HELD], true])) };
}
const said = (act: object) => Object.values(act).join(" ");

test.each([
  ["a", "type a", "pass"],
  ["A S", "type A", "pass"],
  ["a C", "key Control+a", "pass"],
  ["a M", "key Control+a", "key Control+a"],
  ["Z MS", "key Control+Shift+z", "key Control+Shift+z"],
  ["Tab S", "key Shift+Tab", "pass"],
  ["F5", "key F5", "pass"],
  ["F13", "nothing", "pass"],
  ["Dead", "nothing", "pass"],
  ["c C", "copy", "copy"],
  ["v M", "nothing", "keep"],
  ["@ CAG", "type @", "pass"],
  ["Shift S", "nothing", "pass"],
])("%s on the picture: %s; on the remote screen: %s", (keys, picture, screen) => {
  expect(said(onPicture(pressed(keys), true))).toBe(picture);
  expect(said(onScreen(pressed(keys), true))).toBe(screen);
});

test("while Merro drives, no key reaches the page", () => {
  for (const keys of ["a", "Enter", "c C", "F13"]) {
    expect(said(onPicture(pressed(keys), false))).toBe("ask");
    expect(said(onScreen(pressed(keys), false))).toBe("ask");
  }
  expect(said(onPicture(pressed("Tab"), false))).toBe("nothing");
  expect(said(onScreen(pressed("Tab"), false))).toBe("keep");
});

test.each([
  [0.73, 0.67, 0.8],
  [1, 0.8, 1.25],
  [2, 1.5, 2],
  [3, 1.5, 2],
  [0.2, 0.5, 0.5],
])("from a scale of %d, zooming out gives %d and in %d", (scale, out, into) => {
  expect([stepFrom(scale, -1), stepFrom(scale, 1)]).toEqual([out, into]);
});

test.each([
  ["Pine: a robot check: press the box", "a robot check"],
  ["Pine: a sign-in", "a sign-in"],
  ["Waiting", "have a look"],
])("%s: it needs %s", (say, need) => {
  expect(needOf({ id: "b", state: "needs_you", say })).toBe(need);
});

const box = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  width,
  height,
  right: left + width,
  bottom: top + height,
});

test("the real page stands inside its frame, and gives way to what lies over it", () => {
  const area = box(10, 100, 600, 400);
  expect(roomFor(area, area, [box(700, 0, 50, 900)])).toEqual({ x: 13, y: 103, w: 594, h: 394 });
  expect(roomFor(area, area, [box(600, 300, 50, 50)])).toBeNull();
  expect(roomFor(box(10, 100, 600, 20), area, [])).toBeNull();
  const messages = [box(200, 450, 200, 80), box(700, 300, 200, 40)];
  expect(roomFor(area, area, [], messages)).toEqual({ x: 13, y: 103, w: 594, h: 344 });
});
