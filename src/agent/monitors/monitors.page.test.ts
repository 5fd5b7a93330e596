import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { ReplyMessage } from "../reply/types";
import { MerroCosts } from "./costs";
import { MerroSpend } from "./spend";
import type { WorkEvent } from "./types";
import { MerroWork } from "./work";
import { MerroWorkers } from "./workers";

let el: HTMLElement;
let asked: string[];
/** What the server answers next; an error is thrown. */
let answer: unknown;
let isOpen: boolean;

beforeEach(() => {
  el = document.createElement("section");
  document.body.append(el);
  [asked, answer, isOpen] = [[], {}, true];
});
afterEach(() => {
  isOpen = false;
  el.remove();
});

const api = async <T>(path: string): Promise<T> => {
  asked.push(path);
  const given = typeof answer === "function" ? answer(path) : answer;
  if (given instanceof Error) throw given;
  return given as T;
};
const side = () => ({ el, api, isOpen: () => isOpen });
const says = (words: string) => expect.poll(() => el.textContent).toContain(words);
const lines = (selector: string) => [...el.querySelectorAll(selector)].map(({ textContent }) => textContent);

const JOBS = [
  { running: true, charged: false, usd: 0.42 },
  { running: true },
  { charged: false, usd: 1 },
  { usd: 0.009 },
  { usd: 0.42 },
  { usd: 1 },
  {},
];

test("a customer never reads a figure in dollars", async () => {
  answer = { mode: "cost", jobs: JOBS };
  const costs = MerroCosts.attach({ el, apiJSON: api, isOpen: () => isOpen });
  await costs.look();
  const exact = ["$0.420 so far", "Working…", "Not charged", "$0.0090", "$0.420", "$1.00", "Pricing…"];
  expect(lines("li b")).toEqual(exact);
  answer = { period: { jobs: 7 }, jobs: JOBS };
  await costs.look();
  expect(lines("li b")).toEqual(["Working…", "Working…", "Not charged", "Charged", "Charged", "Charged", "Charged"]);
  expect(el.textContent).not.toContain("$");
  answer = new Error("away");
  await costs.look();
  expect(lines("li")).toHaveLength(7);
  isOpen = false;
  await costs.look();
  expect(asked).toHaveLength(3);
});

test("the workers' board keeps a good view through errors, and asks for what is chosen", async () => {
  const good = {
    plan: { mode: "direct" },
    helpers: [{ id: "main", name: "Main" }],
    merro: [{ title: "Lot 14", since: Date.now() / 1000 - 60 }],
    queued: 5,
    queue: [{ kind: "locate", job_title: "Pine Lane", wait_s: 20 }],
    jobs: [{ job_id: "a" }, { job_id: "b~2", earlier_run: true }],
  };
  answer = { error: "busy", installed: true };
  const board = MerroWorkers.attach(side());
  await says("couldn't be read just now");
  answer = good;
  board.refresh();
  await says("Thinking · Lot 14WorkersThis server has no workers");
  expect(lines(".workers-next li")).toEqual(["findnewest deedPine Lanein 1 min"]);
  expect(el.querySelector<HTMLElement>(".workers-next li")!.title).toBe(
    "Find the newest deed for Pine Lane; it waits about 1 min before a worker takes it again",
  );
  for (const trouble of [{ error: "busy" }, { error: "busy" }, new Error("away")]) {
    answer = trouble;
    board.refresh();
    await expect.element(page.getByText("checking again")).toBeVisible();
    await says("+ 4 more");
  }
  answer = good;
  await page.getByLabelText("Job", { exact: true }).selectOptions("b, earlier run");
  await expect.poll(() => asked.at(-1)).toBe("workers?job=b~2");
});

test("a trainer reads what the open project has cost", async () => {
  const tokens = { in: 0, cached: 0, written: 7, out: 1200 };
  answer = { dollars: true, today: { usd: 150, requests: 1 }, project: { usd: 0.25, turns: 1, tokens, unpriced: 2 } };
  MerroSpend.attach({ ...side(), project: () => ({ map: "/jobs/a b.deedmap", chain: null }) });
  await says("Today$1501 model call · no tokens yet");
  await says("This project$0.25001 turn · 0 in · 7 written · 1,200 out · 2 without dollars");
  expect(asked[0]).toBe("trainer/spend?map=%2Fjobs%2Fa%20b.deedmap");
});

test("a reply from the inside: each run once, and nothing of another reply's", async () => {
  const t = 1_700_000_000;
  const long = "x".repeat(1201);
  const events: WorkEvent[] = [
    { type: "reasoning", t, n: 1, text: "I" },
    { type: "reasoning", t, n: 1, text: "I look." },
    { type: "reply", t, n: 1, text: long },
    { type: "step", t, id: "s", kind: "read", seen: "Reading", tool: "terminal", label: "cat" },
    { type: "step_end", t: t + 62, id: "s" },
    { type: "step_end", t, id: "unknown" },
    { type: "weather", t, data: { rain: true } },
  ];
  let late = (_: unknown) => {};
  answer = (path: string) => {
    if (path.includes("turn=slow")) return new Promise((now) => (late = now));
    return path.startsWith("trainer/work") ? { ended: "done", seconds: 62, events } : { sessions: [] };
  };
  const reply = { turn: "t2" } as ReplyMessage;
  const copied: string[] = [];
  const work = MerroWork.attach({
    el,
    api,
    onOpen() {},
    latest: () => reply,
    labelOf: () => "Reply two",
    copy: async (text) => copied.push(text) > 0,
    toast: vi.fn(),
  });
  await says("press Under the Hood");
  work.show("slow", "Reply one");
  await expect.poll(() => asked).toContain("trainer/work?turn=slow&since=0");
  work.follow(reply); // it follows no longer
  expect(work.current()).toBe("slow");
  await page.getByRole("button", { name: "Latest" }).click();
  late({ ended: "done", events: [{ type: "note", t, text: "of another reply" }] });

  await says("Reply two");
  await says("Customer sees: Reading");
  expect(lines(".work-event b")).toEqual(["Thinking", "Merro's reply, as written", "Read", "weather"]);
  expect(lines(".work-status")).toEqual(["done · 1 min 2 s"]);
  expect(lines("pre")).toEqual(["I look.", `${long.slice(0, 1200)} …`, '{"rain":true}']);
  await page.getByRole("button", { name: "Copy All" }).click();
  expect(copied[0]).toContain(`Merro's reply, as written\n${long}\n\n[`);
  expect(copied[0]).toContain("Read (done, 1 min 2 s)\nCustomer sees: Reading\nRan terminal  cat\n");
  expect(copied[0]).not.toContain("another reply");
});

test("the full record goes on past odd sessions, and shows a call's numbers as they came", async () => {
  const call = { function: { name: "find", arguments: '{"deed":12345678901234567890,"at":"1.50","none":null}' } };
  const sessions: Record<string, unknown> = {
    odd: { id: "odd", messages: null, system_prompt: null },
    whole: { id: "whole", messages: [null, { role: "assistant", tool_calls: [null, call] }] },
  };
  answer = (path: string) => {
    if (path.startsWith("trainer/work")) return { ended: "done" };
    return sessions[path.split("session?id=")[1] ?? ""] ?? { sessions: [{ id: "whole" }, null, { id: "odd" }] };
  };
  const copied: string[] = [];
  const copy = async (text: string) => copied.push(text) > 0;
  const work = MerroWork.attach({ el, api, onOpen() {}, latest: () => null, labelOf: () => "", copy, toast: vi.fn() });
  work.show("t1", "Reply one");
  await page.getByRole("button", { name: "Full Record" }).click();
  await says("Session whole");
  const shown = '{\n  "deed": 12345678901234567890,\n  "at": "1.50",\n  "none": null\n}';
  expect([lines(".work-session h4").length, lines("pre")]).toEqual([2, [shown]]);
  await page.getByRole("button", { name: "Copy All" }).click();
  expect(copied[0]).toContain(`Ran find: ${shown}`);
});
