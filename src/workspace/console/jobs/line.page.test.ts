import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { AutoJob } from "../../../agent/types";
import { failure, jobOf, only, server } from "../stand-ins.fixture";
import type { ConsoleHost } from "../types";
import { createJobLine } from "./line";

const MAP = "/jobs/a/a.deedmap";
const WAITING: Partial<AutoJob> = { status: "waiting", map: MAP };

beforeEach(() => document.body.replaceChildren());

/** A job's line in the chat of its project, with `open` on the map. */
function lineOf(fields: Partial<AutoJob>, { open = MAP, live = false, answers = [{}] as unknown[] } = {}) {
  const job = jobOf({ map: MAP, ...fields });
  const { apiJSON, sent } = server(...answers);
  const host = { map: { path: open }, storage: { apiJSON }, toast: vi.fn(), chat: {} };
  const askMerro = vi.fn();
  const whichProject = vi.fn(async () => true);
  const asking = { live: live ? {} : null, askMerro };
  const messages = [{ role: "merro", content: "", at: 1, job }];
  const later = only({
    asking,
    jobs: { canAuto: () => true },
    store: { messages, saveChat() {} },
    form: { whichProject, tooOldForMerro: () => false },
    jobLine: { lastJob: () => messages[0] },
  });
  const { jobLine } = createJobLine(host as unknown as ConsoleHost, later);
  const el = jobLine(job);
  document.body.append(el);
  const buttons = [...el.querySelectorAll("button")];
  const labels = buttons.map((button) => (button.matches(".primary") ? `${button.textContent}!` : button.textContent));
  return { job, host, askMerro, whichProject, sent, labels };
}

test.each<[string, Partial<AutoJob>, string[]]>([
  ["works", { status: "working" }, []],
  ["asks about the parcel", { ...WAITING, choices: ["Lot 14", "Neither"] }, ["Lot 14!", "Neither"]],
  [
    "paused at its checkpoint",
    { ...WAITING, pause: "checkpoint", checkpoint: { choices: [{ choice: "small", label: "10 more" }] } },
    ["10 more!"],
  ],
  ["stopped", { status: "stopped" }, ["Continue!"]],
  ["is held", { status: "stopped", held: "refusing" }, []],
])("a job that %s offers what carries it on, and only while nothing else runs", (_, fields, labels) => {
  expect(lineOf(fields).labels).toEqual(labels);
  expect(lineOf(fields, { live: true }).labels).toEqual([]);
});

test("a press is about the job's own project, whichever is open", async () => {
  const here = lineOf({ status: "stopped" });
  await page.getByRole("button", { name: "Continue" }).click();
  await expect
    .poll(() => here.askMerro.mock.calls)
    .toEqual([["Carry on where you left off.", [], { press: "continue" }]]);

  document.body.replaceChildren();
  const elsewhere = lineOf({ status: "stopped" }, { open: "/jobs/b/b.deedmap" });
  elsewhere.whichProject.mockResolvedValue(false);
  const button = page.getByRole("button", { name: "Continue" });
  await button.click();
  await expect.element(button).toBeEnabled();
  elsewhere.whichProject.mockResolvedValue(true);
  await button.click();
  await expect.poll(() => elsewhere.host.toast.mock.calls.length).toBe(1);
  await expect.element(button).toBeEnabled();
  expect(elsewhere.askMerro).not.toHaveBeenCalled();
});

test("an answer that wasn't the owner's is opened again, or stays", async () => {
  const taken = [{ key: "k1", quote: "the north lot", q: "Which lot?" }];
  const answers = [failure(500, "Not now."), { status: "waiting", question: "Which lot?" }];
  const { job, host, sent } = lineOf({ ...WAITING, taken }, { answers });
  const button = page.getByRole("button", { name: "Not My Answer" });
  await button.click();
  await expect.poll(() => host.toast.mock.calls).toEqual([["Couldn't open it again: Not now.", true]]);
  await button.click();
  await expect.poll(() => job.taken).toEqual([]);
  expect([job.question, job.map, sent[1]?.[1]?.json]).toEqual([
    "Which lot?",
    MAP,
    { id: "j1", press: "reopen", key: "k1" },
  ]);
});
