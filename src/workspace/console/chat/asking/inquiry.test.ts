import { expect, test } from "vitest";
import type { AutoJob, JobRecord, ReplyMessage } from "../../../../agent/types";
import { newJobs } from "./inquiry";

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
  expect(newJobs({ ...errand, before: [record("old")] }, { jobs }, replies).map(({ id }) => id)).toEqual(found);
});
