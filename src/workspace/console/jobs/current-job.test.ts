import { expect, test } from "vitest";
import type { AutoJob } from "../../../agent/types";
import { jobOf } from "../stand-ins.fixture";
import type { ChatMessage } from "../types";
import { currentJob } from "./current-job";

const reply = (job?: Partial<AutoJob>): ChatMessage => ({ role: "merro", content: "", at: 1, job: job && jobOf(job) });

test.each<[string, Partial<AutoJob>, boolean]>([
  ["done", { status: "done" }, false],
  ["working", { status: "working" }, false],
  ["stopped by the owner", { status: "stopped" }, false],
  ["stopped at its limit", { status: "stopped", atLimit: true }, true],
  ["waiting for any answer", { status: "waiting" }, false],
  ["waiting for the choice of a parcel", { status: "waiting", choices: ["Lot 14"] }, true],
  ["stopped until Continue is pressed", { status: "stopped", answerGoesOn: false }, true],
])("a job %s is the chat's own; after a plain reply only one that waits for a press", (_, job, isStill) => {
  const first = reply(job);
  expect(currentJob([reply({ id: "j0" }), first])).toBe(first);
  expect(currentJob([first, reply()])).toBe(isStill ? first : null);
});

test("an answer that couldn't be sent leaves its job the chat's own", () => {
  const first = reply({ status: "waiting" });
  expect(currentJob([first, { ...reply(), error: "Corvane can't reach its server." } as ChatMessage])).toBe(first);
});
