import { expect, test, vi } from "vitest";
import { only, server } from "../stand-ins.fixture";
import type { ConsoleHost } from "../types";
import { createProgress } from "./progress";
import { createTaskStrip } from "./task-strip";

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
