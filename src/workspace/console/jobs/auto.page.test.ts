import { beforeEach, expect, test, vi } from "vitest";
import { failure, jobOf, only, server } from "../stand-ins.fixture";
import type { ConsoleHost } from "../types";
import { createAuto } from "./auto";

let kept: Map<string, unknown>;
let parts: { asking: Record<string, unknown>; store: { messages: unknown[] }; [name: string]: object };

beforeEach(() => {
  kept = new Map();
  const asking = { live: null, agentAnswers: () => true, liveJob: () => null };
  parts = { asking, store: { messages: [] }, jobs: { canAuto: () => true }, jobLine: { lastJob: () => null } };
});

function switchWith(...answers: unknown[]) {
  const { apiJSON, sent } = server(...answers);
  const settings = {
    refresh() {},
    get: (key: string, otherwise: unknown) => kept.get(key) ?? otherwise,
    set: (key: string, value: unknown) => kept.set(key, value),
    del: (key: string) => kept.delete(key),
  };
  const toast = vi.fn();
  const chat = { auto: document.createElement("button") };
  const auto = createAuto({ chat, settings, storage: { apiJSON }, toast } as unknown as ConsoleHost, only(parts));
  return { auto, toast, sent };
}

test("the switch starts where the firm has it, and without such a setting where this device left it", async () => {
  kept.set("merroAuto", true);
  const { auto } = switchWith({ auto_new: false }, failure(500), failure(404));
  expect(auto.autoOn).toBe(true);
  await auto.readAutoNew();
  expect(auto.autoOn).toBe(false);
  await auto.readAutoNew();
  expect([auto.autoOn, kept.get("merroAutoNew")]).toEqual([false, false]);
  await auto.readAutoNew();
  expect([auto.autoOn, kept.has("merroAutoNew")]).toEqual([true, false]);
});

test("what another person sets moves the switch only before the conversation has begun", async () => {
  const { auto, sent } = switchWith({ auto_new: false }, { auto_new: true }, { auto_new: false }, { auto_new: true });
  await Promise.all([auto.readAutoNew(), auto.readAutoNew()]);
  expect(sent).toHaveLength(1);
  parts.store.messages = [{}];
  await auto.readAutoNew();
  expect(auto.autoOn).toBe(false);
  parts.store.messages = [];
  auto.setAuto(true);
  await auto.readAutoNew();
  expect(auto.autoOn).toBe(true);
  auto.startOver();
  expect(auto.autoOn).toBe(false);
});

test("setting it in Settings counts at once, and goes back where the server refuses", async () => {
  parts.store.messages = [{}];
  const { auto, toast } = switchWith(failure(500, "Not now."));
  auto.setAuto(false);
  const change = auto.changeAutoNew(true);
  expect(auto.autoOn).toBe(true);
  await change;
  expect([auto.autoOn, auto.autoNew]).toEqual([false, null]);
  expect(toast).toHaveBeenLastCalledWith("Couldn't change it just now: Not now.", true);
});

test("a followed job hears of the switch; a stopped one is only carried on by Continue", async () => {
  const job = jobOf();
  parts.asking.liveJob = () => job;
  const { auto, toast, sent } = switchWith({});
  auto.setAuto(false);
  expect([job.autoOff, sent[0]?.[1]?.json]).toEqual([true, { id: "j1", auto: false }]);

  parts.asking.liveJob = () => null;
  parts.jobLine = { lastJob: () => ({ job: jobOf({ status: "stopped" }) }) };
  auto.setAuto(true);
  expect(toast).toHaveBeenLastCalledWith(expect.stringContaining("still stopped"), false, 8000);
  expect(sent).toHaveLength(1);
});
