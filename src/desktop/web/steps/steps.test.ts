import { expect, test, vi } from "vitest";
import { leaving } from "../secrets";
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
    { kind: "click", el: { href: "https://x.example/?token=1" } },
  ]);
  expect(leaving(tab).step(tab.steps[1]!).el).toEqual({ href: "https://x.example/?token=" });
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
  expect(tab.trail.map(leaving(tab).address)).toEqual(["https://x.example/?q1="]);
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
  const request = { url: "https://x.example/", form: [{ name: "z9", value: "4" }] } as unknown as CapturedRequest;
  tab.demo = { requests: [request] } as unknown as Demo;
  type("#z", "4", { name: "Card number", field: "z9" });
  expect(leaving(tab).request(request).form).toEqual([{ name: "z9", secret: "payment" }]);
});

test("an address is judged when it leaves: it may come before what explains it", () => {
  const { tab, say, steps } = recording();
  steps.visited(tab, "https://x.example/?n=20110044171");
  expect(tab.trail.map(leaving(tab).address)).toEqual(["https://x.example/?n="]);
  say({ kind: "type", el: { css: "#n" }, value: "2011-0044171", sent: ["2011-0044171"] });
  expect(tab.trail.map(leaving(tab).address)).toEqual(["https://x.example/?n=20110044171"]);
});

test("a number in a list is a record's only after a search, and of a private page only the way goes", () => {
  const { tab, say, steps } = recording();
  const click = () => say({ kind: "click", el: {}, shown: ["88213556"] });
  click();
  steps.visited(tab, "https://x.example/a?id=88213556");
  say({ kind: "sought", sent: ["Howe"] });
  say({ kind: "place", signIn: "heard" });
  click();
  say({ kind: "place", signIn: false });
  steps.visited(tab, "https://x.example/b?id=88213556");
  expect(tab.trail.map(leaving(tab).address)).toEqual(["https://x.example/a?id=", "https://x.example/b?id="]);
  say({ kind: "sought", sent: ["Howe"] });
  click();
  expect(tab.trail.map(leaving(tab).address).at(-1)).toBe("https://x.example/b?id=88213556");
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
