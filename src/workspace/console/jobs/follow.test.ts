import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { AutoJob, ReplyMessage } from "../../../agent/types";
import { failure, jobOf, only, server } from "../stand-ins.fixture";
import type { ConsoleHost, LiveReply } from "../types";
import { createFollower } from "./follow";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const WORKING = { status: "working", turns: 1 };
const DONE = { status: "done", turns: 1, summary: "All found." };

/** Follows a job whose looks are answered like this, for so long. */
function followed(answers: unknown[], job: Partial<AutoJob> = {}) {
  const { apiJSON, sent } = server(...answers);
  const toast = vi.fn();
  const tell = vi.fn();
  const host = { storage: { apiJSON }, edition: {}, map: {}, toast } as unknown as ConsoleHost;
  const reply = { role: "merro" as const, content: "", at: 0, job: jobOf(job) };
  const live: LiveReply = { msg: reply, ctrl: new AbortController() };
  const { followJob } = createFollower(host, only({ store: { saveChat() {} }, notices: { tell } }));
  const end = vi.fn();
  void followJob(reply, live).then(end);
  return {
    reply,
    job: reply.job,
    live,
    sent,
    toast,
    tell,
    end,
    looks: () => sent.filter(([path]) => path.startsWith("job?")),
  };
}

test("each look asks for what came since, sooner after news and rarely while the server is away", async () => {
  const news = { ...WORKING, events: [{ n: 3, e: {} }] };
  const away = failure({ offline: true, merroCode: "asleep" });
  const { looks, job, end } = followed([news, WORKING, away, WORKING, DONE]);
  const at: number[] = [];
  for (let ms = 0; ms <= 20_000; ms += 100) {
    await vi.advanceTimersByTimeAsync(ms && 100);
    while (at.length < looks().length) at.push(ms);
    if (ms === 5000) expect(job.away).toBe("asleep");
  }
  expect(at).toEqual([0, 800, 2800, 12_800, 14_800]);
  expect(looks().map(([path]) => path.split("after=")[1])).toEqual(["0", "3", "3", "3", "3"]);
  expect([end.mock.calls.length, job.status, job.away]).toEqual([1, "done", undefined]);
});

test.each([
  [
    "a server that has no such job",
    [failure(404)],
    0,
    { status: "failed", reason: "This Corvane server no longer has this job." },
  ],
  ["a copy too old to follow", [failure({ update: true })], 0, { status: "working", away: "old", left: true }],
  [
    "the 31st look in a row that fails",
    [failure(500)],
    60_000,
    { status: "failed", reason: expect.stringContaining("lost touch") },
  ],
])("%s ends it", async (_, answers, after, job) => {
  const follow = followed(answers);
  await vi.advanceTimersByTimeAsync(Math.max(0, after - 1));
  expect(follow.end).toHaveBeenCalledTimes(after ? 0 : 1);
  await vi.advanceTimersByTimeAsync(1);
  expect(follow.end).toHaveBeenCalledTimes(1);
  expect(follow.job).toMatchObject(job);
});

test("another job's answer is none, and each event counts once, in its order", async () => {
  const say = (n: number) => ({ n, e: { choices: [{ delta: { content: `${n} ` } }] } });
  const theirs = { ...DONE, id: "j99" };
  const { reply, job } = followed([theirs, { ...WORKING, events: [say(2), say(1), say(2)] }, { ...DONE, id: "j1" }]);
  await vi.advanceTimersByTimeAsync(100);
  expect(job.status).toBe("working");
  await vi.advanceTimersByTimeAsync(10_000);
  expect([reply.content, job.status]).toEqual(["1 2 ", "done"]);
});

test("the owner is called for a new question, and not for its answer", async () => {
  const { tell } = followed([{ ...WORKING, question: "Which lot?" }, { ...WORKING, question: "" }, DONE]);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(tell.mock.calls).toEqual([["waiting", "Which lot?"]]);
});

test("an emptied chat lets go of its job at once, and doesn't stop it", async () => {
  const { live, job, sent, end } = followed([failure({ offline: true })]);
  await vi.advanceTimersByTimeAsync(100);
  live.ctrl.abort("leave");
  await vi.advanceTimersByTimeAsync(0);
  expect(end).toHaveBeenCalledTimes(1);
  expect([job.status, job.left, sent.length]).toEqual(["working", true, 1]);
});

test("a stop that is kept says so, also where a look fails that was out by then", async () => {
  const asleep = failure({ offline: true, merroCode: "asleep" });
  const { live, job } = followed([new Promise((_, fail) => setTimeout(fail, 100, asleep))]);
  job.away = "stopheld";
  live.ctrl.abort("leave");
  await vi.advanceTimersByTimeAsync(100);
  expect([job.away, job.left]).toEqual(["stopheld", true]);
});

test("a stopped job that is carried on ends by its new end, and does only what it asks for from then on", async () => {
  const line = (window: string) => `CORVANE: {"action": "window.open", "window": "${window}"}\n`;
  const news = { ...DONE, events: [{ n: 1, e: { choices: [{ delta: { content: line("doc") } }] } }] };
  const host = { storage: server(news), edition: {}, map: {}, toast() {} } as unknown as ConsoleHost;
  const job = jobOf({ status: "stopped" });
  const reply: ReplyMessage = { role: "merro", content: line("map"), at: 0, job, stopped: true, actionsRun: true };
  const [runMerroActions, jobNotice] = [vi.fn(), vi.fn()];
  const jobLine = { lastJob: () => reply, jobNotice };
  createFollower(
    host,
    only({ asking: { live: null, showSend() {} }, jobLine, actions: { runMerroActions, openEarly() {} } }),
  ).carriedOn(job.id);
  await vi.advanceTimersByTimeAsync(100);
  expect(runMerroActions).toHaveBeenCalledExactlyOnceWith(reply);
  expect(jobNotice).toHaveBeenCalledExactlyOnceWith(reply);
  expect([reply.stopped, reply.actionsRun, reply.actionsDone]).toEqual([undefined, undefined, 1]);
});
