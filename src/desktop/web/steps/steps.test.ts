import { expect, test, vi } from "vitest";
import { mark, setMadeAt } from "../secrets";
import { madeUpTab } from "../tab.fixture";
import type { CapturedRequest, Demo } from "../types";
import { createSteps } from ".";

function recording() {
  const made = madeUpTab();
  const steps = createSteps(made.host);
  const say = (message: object, nonce = made.tab.nonce) => steps.heard(made.tab, nonce + JSON.stringify(message));
  const type = (css: string, value: string, more = {}) => say({ kind: "type", el: { css, ...more }, value });
  return { ...made, steps, say, type };
}

test("only the recorder's own messages make steps, and a page can't report a visit", () => {
  const { tab, say, steps } = recording();
  say({ kind: "click", el: {} }, "corvane-");
  say({ kind: "visit", url: "x" });
  steps.heard(tab, `${tab.nonce}{oops`);
  expect(tab.steps).toEqual([]);
  say({ kind: "click", el: { name: "Go\n on", href: "http://192.168.0.1/" }, price: "own" });
  say({ kind: "click", el: { href: "https://x.example/?token=1" }, price: "free" });
  expect(tab.steps).toEqual([
    { kind: "click", el: { name: "Go on" }, price: "own" },
    { kind: "click", el: { href: "https://x.example/?token=" } },
  ]);
});

test("typing on in a field is one step; a secret is judged here too, and names its field for good", () => {
  const { tab, type, steps } = recording();
  type("#a", "1");
  type("#a", "12");
  type("#b", "x");
  type("#a", "3");
  expect(tab.steps.map(({ value }) => value)).toEqual(["12", "x", "3"]);
  type("#c", "hunter2", { name: "Your password", field: "Q1" });
  expect(tab.steps.at(-1)).toEqual({
    kind: "type",
    el: { name: "Your password", css: "#c", field: "Q1" },
    secret: "password",
  });
  steps.visited(tab, "https://x.example/?q1=hunter2");
  expect(tab.trail).toEqual(["https://x.example/?q1="]);
});

test("two fields with one path, as in two frames alike, are two steps", () => {
  const { tab, say } = recording();
  for (const field of ["1", "2"]) say({ kind: "type", field, el: { css: "input" }, value: field });
  expect(tab.steps.map(({ value }) => value)).toEqual(["1", "2"]);
});

test("a parcel's PIN is kept, with its name in addresses", () => {
  const { tab, type, steps } = recording();
  type("#pin", "12-4", { name: "PIN", field: "pin", near: "search property" });
  steps.visited(tab, "https://x.example/?pin=12-4");
  expect([tab.steps[0]!.value, tab.trail[0]]).toEqual(["12-4", "https://x.example/?pin=12-4"]);
});

test("the 201st step ends the recording, but not what a demonstration learns of secrets", () => {
  const { tab, say, type } = recording();
  for (let i = 0; i < 201; i++) say({ kind: "click", el: { css: `#a${i}` } });
  expect([tab.steps.length, tab.recording, tab.full]).toEqual([200, false, true]);
  const form = [
    { name: "q", value: "hunter2" },
    { name: "z9", value: "4" },
  ];
  const request = { url: "https://x.example/", form } as unknown as CapturedRequest;
  tab.demo = { requests: [request] } as unknown as Demo;
  say({ kind: "mark", field: "#p", mark: mark(tab.known.key, "hunter2"), letters: 7, as: "piece" });
  type("#z", "4", { name: "Card number", field: "z9" });
  expect(request.form).toEqual([
    { name: "q", secret: "password" },
    { name: "z9", secret: "payment" },
  ]);
});

test("half a number doesn't wipe what was asked for before it was typed", () => {
  vi.useFakeTimers({ now: 1e12 });
  const { tab, say } = recording();
  const old = { url: "https://x.example/", form: [{ name: "book", value: "1" }] } as unknown as CapturedRequest;
  tab.demo = { requests: [old] } as unknown as Demo;
  setMadeAt(old, Date.now() - 5000);
  say({ kind: "mark", field: "#p", mark: mark(tab.known.key, "1"), letters: 1, as: "word" });
  expect(old.form).toEqual([{ name: "book", value: "1" }]);
  vi.useRealTimers();
});

test("recording begins with the page shown, and ends with nothing kept", () => {
  const { tab, steps, host } = recording();
  tab.recording = false;
  expect(steps.setRecording("d-9", true)).toBe(false);
  steps.setRecording("d-1", true);
  steps.visited(tab, tab.wc.getURL());
  steps.titled(tab, "Deeds of Howe");
  expect(tab.steps).toEqual([{ kind: "visit", url: "https://deeds.howe.example/search", title: "Deeds of Howe" }]);
  steps.setRecording("d-1", false);
  expect([tab.steps, vi.mocked(host.letGo).mock.calls.length]).toEqual([[], 1]);
});
