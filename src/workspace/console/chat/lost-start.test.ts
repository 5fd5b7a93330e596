import { expect, test } from "vitest";
import type { AutoJob, JobRecord, ReplyMessage } from "../../../agent/types";
import { startedAfterAll } from "./lost-start";
import type { Run } from "./run";

const record = (id: string, more: Partial<JobRecord> = {}): JobRecord => ({
  id,
  status: "working",
  turns: 1,
  project: { map: "a" },
  ...more,
});
const OLD = record("old");
const AT = 1_000_000;

interface Case {
  run?: Run;
  jobs?: JobRecord[];
  chat?: AutoJob[];
  before?: JobRecord[];
  after?: number;
}

function found({ run, jobs = [], chat = [], before = [OLD], after = 10_000 }: Case) {
  const lost: ReplyMessage = { role: "merro", content: "", at: AT, toJob: true, sentAs: "m1", jobsBefore: before };
  const replies = chat.map((job): ReplyMessage => ({ role: "merro", content: "", at: 1, job }));
  return startedAfterAll(lost, [...replies, lost], { run: run ?? null, jobs, map: "a", now: AT + after });
}

const WAITED: AutoJob = { id: "old", status: "waiting", n: 12, turns: 1 };
const LATER = 100_000;

test.each<[string, Case, ReturnType<typeof found>]>([
  ["the job that the server names", { run: { jobs: ["j9"] }, jobs: [record("j2")] }, { id: "j9", after: 0 }],
  [
    "nobody's, where the server has no such message",
    { run: { jobs: [] }, jobs: [record("j2")], after: LATER },
    "never came",
  ],
  [
    "one that wasn't there before",
    { jobs: [record("b", { project: { map: "b" } }), record("j2"), OLD] },
    { id: "j2", after: 0 },
  ],
  ["none that was there before", { jobs: [record("old", { status: "done", turns: 4 })], after: LATER }, "never came"],
  [
    "none that a later message started",
    { jobs: [record("j2")], chat: [{ ...WAITED, id: "j2" }], after: LATER },
    "never came",
  ],
  [
    "the chat's own, where it has gone on",
    { jobs: [OLD], chat: [WAITED], before: [record("old", { status: "waiting" })] },
    { id: "old", after: 12 },
  ],
  ["not yet known, while it may still come", { jobs: [OLD] }, "wait"],
  ["not waited for longer by a clock that was set back", { jobs: [OLD], after: -7_200_000 }, "never came"],
])("the job of a message whose answer was lost is %s", (_, given, job) => {
  expect(found(given)).toEqual(job);
});
