import { afterEach, expect, test, vi } from "vitest";
import { MerroProgress } from "../../../agent";
import type { ReplyMessage } from "../../../agent/types";
import { only, server } from "../stand-ins.fixture";
import type { ConsoleHost } from "../types";
import { createProgress } from "./progress";
import { createTaskStrip } from "./task-strip";

afterEach(() => void vi.restoreAllMocks());

test("another project's deeds and lines are no work of the reply's", () => {
  const snapshot = { title: "", has: true, events: {}, lines: 40 };
  vi.spyOn(MerroProgress, "snapshot").mockReturnValue(snapshot);
  const observe = vi.spyOn(MerroProgress, "observe").mockReturnValue(false);
  const chain = { path: null as string | null, doc: null };
  const reply = { role: "merro", content: "", at: 1, streaming: true } as ReplyMessage;
  reply.prog = { base: { lines: 2 }, found: [], path: null };
  const host = { chain, map: {}, edition: { MERRO: true } } as unknown as ConsoleHost;
  const { progressTick } = createProgress(host, only({ asking: { live: { msg: reply } } }));

  chain.path = "/jobs/a/a.chain"; // begun by the agent
  progressTick();
  expect([observe.mock.calls.length, reply.prog.path]).toEqual([1, chain.path]);
  chain.path = "/jobs/b/b.chain"; // opened by the owner
  progressTick();
  expect(observe).toHaveBeenCalledTimes(1);
  expect(reply.prog).toEqual({ base: { lines: 40 }, last: snapshot, found: [], path: chain.path });
});

test("the replay runs from the oldest deed to today, until something is touched", async () => {
  const dates: number[] = [];
  const host = {
    chainView: { range: () => ({ min: 1700, max: 2000 }) },
    timeline: { set: (date: number) => void dates.push(date) },
    manager: { open() {} },
  };
  const { replayMap } = createProgress(host as unknown as ConsoleHost, only({}));
  replayMap();
  await expect.poll(() => dates.length).toBeGreaterThan(3);
  expect(dates[0]).toBe(1700);
  expect(dates).toEqual(dates.toSorted((one, next) => one - next));
  document.dispatchEvent(new KeyboardEvent("keydown", { key: "Shift" }));
  const stopped = dates.length;
  await new Promise((over) => setTimeout(over, 100));
  expect(dates).toHaveLength(stopped);
});

test("the strip shows the task that was asked for last, and ends it", async () => {
  let answerFirst = (_: object) => {};
  const late = new Promise<object>((answer) => {
    answerFirst = answer;
  });
  const { apiJSON, sent } = server(late, { task: "sheet.calibrate" }, {}, { task: null });
  const strips = document.createElement("div");
  document.body.replaceChildren(strips);
  const store = { chatAt: "/a", taskWhere: () => ({ map: "/a" }) };
  const asking = { agentAnswers: () => true };
  const host = { chat: { strips }, storage: { apiJSON }, toast: vi.fn() };
  const { showMenuTask } = createTaskStrip(host as unknown as ConsoleHost, only({ store, asking }));

  const looks = [showMenuTask(), showMenuTask()];
  await looks[1];
  answerFirst({ task: "registries.learn" });
  await looks[0];
  expect(strips.textContent).toBe("Task: Scale & OrientationEnd Task");
  strips.querySelector("button")!.click();
  await expect.poll(() => strips.textContent).toBe("");
  expect(sent[2]).toEqual(["chat/task", { method: "POST", json: { map: "/a", task: null } }]);
});
