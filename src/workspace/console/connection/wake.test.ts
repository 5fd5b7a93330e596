import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ConnectAnswer } from "../../../base/types";
import { only } from "../stand-ins.fixture";
import type { ConsoleHost } from "../types";
import type { MerroState } from "./parts";
import { createWake } from "./wake";

let answer: ConnectAnswer;
let asked: number;
let told: string[];

beforeEach(() => {
  vi.useFakeTimers();
  [asked, told] = [0, []];
  answer = { state: "failed", say: "Its disk is full." };
  const merroConnect = async () => {
    asked++;
    await new Promise((over) => setTimeout(over, 1000));
    return answer;
  };
  vi.stubGlobal("CorvaneDesktop", { merroConnect });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** `finds` is how the check after the connect finds the agent. */
function waking(finds: MerroState["state"], signIn: object = {}) {
  const merroState = { state: "offline", hint: "Merro is asleep." } as MerroState;
  const host = {
    edition: { MERRO_DESK: true },
    connection: { hooks: {} },
    toast: (words: string) => told.push(words),
    reload: () => told.push("(reloaded)"),
  } as unknown as ConsoleHost;
  const checkMerro = async () => void (merroState.state = finds);
  const line = { setTag() {}, setButton() {} };
  const wake = createWake(host, { merroState, checkMerro, line }, only({ signIn }));
  return { ...wake, hooks: host.connection.hooks };
}

const settled = async <T>(outcome: Promise<T>): Promise<T> => {
  await vi.advanceTimersByTimeAsync(1000);
  return outcome;
};

test("whoever needs the agent waits for the same wake", async () => {
  const { merroWake, hooks } = waking("ok");
  answer = { state: "ready", same: true };
  const both = Promise.all([hooks.wake!("asleep"), merroWake("button")]);
  expect(hooks.waking!()).toBe(true);
  expect(await settled(both)).toEqual([true, true]);
  expect([asked, hooks.waking!()]).toEqual([1, false]);
});

test("a request's wake that failed holds the next ones back, and never the owner's press", async () => {
  const { merroWake } = waking("offline");
  expect(await settled(merroWake("auto"))).toBe(false);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await merroWake("auto")).toBe(false);
  expect([asked, told]).toEqual([1, ["Its disk is full."]]);
  await settled(merroWake("button"));
  await vi.advanceTimersByTimeAsync(90_000);
  await settled(merroWake("auto"));
  expect(asked).toBe(3);
});

test("a session alone brings the page back at its start only", async () => {
  answer = { state: "ready", same: true };
  const { merroWake } = waking("offline");
  expect(await settled(merroWake("reload"))).toBe(true);
  expect(await settled(merroWake("quiet"))).toBe(false);
  expect(told).toEqual([]);
});

test("another agent that answers gets a page of its own", async () => {
  answer = { state: "ready", same: false };
  expect(await settled(waking("ok").merroWake("auto"))).toBe(false);
  expect(told).toEqual(["(reloaded)"]);
});

test("the owner's own sign-in is waited for", async () => {
  const { merroWake } = waking("ok", { connecting: Promise.resolve({ state: "ready" }) });
  expect([await merroWake("auto"), asked]).toEqual([true, 0]);
});
