import { afterEach, expect, test, vi } from "vitest";
import { CorvaneKeys as keys } from "./keymap";

afterEach(() => keys.resetAll());

test("the owner's keys are kept, and gone from the storage when none is left", () => {
  keys.set("map.fit", "G");
  expect(localStorage.getItem("corvane.next.keys")).toBe('{"map.fit":["G"]}');
  keys.reset("map.fit");
  expect(localStorage.getItem("corvane.next.keys")).toBeNull();
});

test("a change in another tab holds here at once; what can't be read counts as none", () => {
  const heard = vi.fn();
  const off = keys.onChange(heard);
  const changedElsewhere = (text: string) => {
    localStorage.setItem("corvane.next.keys", text);
    window.dispatchEvent(new StorageEvent("storage", { key: "corvane.next.keys" }));
  };
  changedElsewhere('{"map.fit":["shift+g"],"map.zoomIn":7}');
  expect(keys.keys("map.fit")).toEqual(["Shift+G"]);
  expect(keys.keys("map.zoomIn")).toEqual(["+", "="]);
  changedElsewhere("{nonsense");
  expect(keys.keys("map.fit")).toEqual(["F"]);
  expect(heard).toHaveBeenCalledTimes(2);
  off();
});
