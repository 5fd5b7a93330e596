import { afterEach, expect, test, vi } from "vitest";
import { h } from "../base";
import { CorvaneRealms as realms } from "./realms";

const frames: HTMLIFrameElement[] = [];

/** A second document, as a window of its own has. */
function opened(): Document {
  const frame = h("iframe", { title: "own window", style: "width:300px;height:200px" });
  document.body.append(frame);
  frames.push(frame);
  return frame.contentDocument!;
}

afterEach(() => {
  for (const frame of frames.splice(0)) {
    realms.remove(frame.contentDocument);
    frame.remove();
  }
});

test("a listener hears documents that join later, until it is taken off", () => {
  const heard = vi.fn();
  const off = realms.on("keydown", heard);
  const other = opened();
  realms.add(other);
  other.dispatchEvent(new Event("keydown"));
  expect(heard).toHaveBeenCalledTimes(1);
  off();
  other.dispatchEvent(new Event("keydown"));
  document.dispatchEvent(new Event("keydown"));
  expect(heard).toHaveBeenCalledTimes(1);
});

test("the active document is where the user last pressed or typed, not where the focus went", () => {
  const other = opened();
  realms.add(other);
  other.dispatchEvent(new Event("focusin"));
  expect(realms.active()).toBe(document);
  other.dispatchEvent(new Event("pointerdown"));
  expect(realms.active()).toBe(other);
  realms.remove(other);
  expect(realms.active()).toBe(document);
  realms.remove(document);
  expect(realms.docs()).toEqual([document]);
});

test("an element's size is still heard of after it moved to another window, and back", async () => {
  const box = h("div", { style: "width:100px;height:20px" });
  document.body.append(box);
  const widths: number[] = [];
  const observer = new ResizeObserver(([entry]) => widths.push(entry!.contentRect.width));
  observer.observe(box);
  await expect.poll(() => widths).toContain(100);

  const other = opened();
  realms.add(other);
  other.body.append(box);
  realms.rehome();
  box.style.width = "150px";
  await expect.poll(() => widths).toContain(150);

  document.body.append(box);
  realms.rehome();
  box.style.width = "170px";
  await expect.poll(() => widths).toContain(170);
  observer.disconnect();
  box.remove();
});

test("whoever watches an element's size hears of a screen with another scale too", async () => {
  const other = opened();
  const scale = new EventTarget();
  other.defaultView!.matchMedia = () => scale as MediaQueryList;
  realms.add(other);
  const heard = vi.fn();
  new ResizeObserver(heard).observe(other.body.appendChild(h("p", { text: "Deed" })));
  await expect.poll(() => heard.mock.calls.length).toBe(1);
  scale.dispatchEvent(new Event("change"));
  await expect.poll(() => heard.mock.calls.length).toBe(2);
});
