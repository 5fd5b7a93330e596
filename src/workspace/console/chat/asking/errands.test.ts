import { expect, test } from "vitest";
import type { AutoJob, JobRecord, ReplyMessage } from "../../../../agent/types";
import { newJobs } from "./errands";
import { fromOlder } from "./older";

const record = (id: string, more: Partial<JobRecord> = {}): JobRecord => ({
  id,
  status: "working",
  turns: 1,
  project: { map: "a" },
  ...more,
});
const WAITED: AutoJob = { id: "old", status: "waiting", n: 12, turns: 1 };

test.each<[string, JobRecord[], AutoJob[], string[]]>([
  ["one that wasn't there before", [record("b", { project: { map: "b" } }), record("j2"), record("old")], [], ["j2"]],
  ["none that has ended since", [record("old", { status: "done", turns: 4 })], [], []],
  ["none that another message started", [record("j2")], [{ ...WAITED, id: "j2" }], []],
  ["the chat's own, where it has gone on", [record("old", { turns: 2 })], [WAITED], ["old"]],
])("what a message may have started is %s", (_, jobs, chat, found) => {
  const errand = { id: "m1", map: "a", to: "new job", auto: true, fate: { is: "on its way" } } as const;
  const replies = chat.map((job): ReplyMessage => ({ role: "merro", content: "", at: 1, job }));
  expect(newJobs({ ...errand, before: [record("old")] }, { jobs }, replies)).toEqual(found);
});

test.each([
  [{ toJob: true, sentAs: "m1", jobsBefore: [], error: "The connection broke", elapsed: 9 }, "on its way"],
  [{ sentAs: "m1" }, "on its way"],
  [{ sentAs: "m1", turn: "t1" }, "begun"],
  [{ unsent: true, error: "This didn't reach Merro.", elapsed: 9 }, "never came"],
  [{}, "never came"],
  [{ sentAs: "m1", turn: "t1", elapsed: 9 }, undefined],
])("a chat that an older page kept tells what became of its last message", (reply, fate) => {
  const question = { role: "user", text: "Who owns lot 7?", at: 1, id: "m1" } as const;
  const [asked, told] = fromOlder([question, { role: "merro", content: "", at: 2, ...reply }], "a");
  expect(asked).toMatchObject({ id: "m1" });
  expect(asked?.role === "user" && asked.errand?.fate.is).toBe(fate);
  expect(told).not.toHaveProperty("sentAs");
});
