import { expect, test } from "vitest";
import type { AutoJob, JobRecord, ReplyMessage } from "../../../agent/types";
import { startedAfterAll } from "./lost-start";

const lost: ReplyMessage = { role: "merro", content: "", at: 1_000_000, toJob: true };
const record = (id: string, more: Partial<JobRecord> = {}): JobRecord => ({
  id,
  status: "working",
  turns: 1,
  updated: 1001,
  project: { map: "a" },
  ...more,
});
const found = (jobs: JobRecord[], chat: ReplyMessage[] = [], now = 1_010_000) => {
  const job = startedAfterAll(lost, [...chat, lost], { jobs, map: "a", now });
  return job && typeof job === "object" ? [job.id, job.after] : job;
};

test("a job whose start was never answered is found among the server's", () => {
  expect(found([record("other", { project: { map: "b" } }), record("j2"), record("j1")])).toEqual(["j2", 0]);
  expect(found([record("old", { updated: 100 })])).toBe("wait");
  expect(found([], [], 1_100_000)).toBeNull();
});

test("so is one that was carried on, from where the chat knows it", () => {
  const job: AutoJob = { id: "j1", status: "waiting", n: 12, turns: 1 };
  const chat: ReplyMessage[] = [{ role: "merro", content: "", at: 1, job }];
  expect(found([record("j1")], chat)).toEqual(["j1", 12]);
  expect(found([record("j1", { status: "waiting" })], chat, 1_100_000)).toBeNull();
});
