import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { JobRecord } from "../../../agent/types";
import { errandsTo, only, server } from "../stand-ins.fixture";
import type { ConsoleHost } from "../types";
import { createJobDialogs } from "./dialogs";
import { createSourcesDown } from "./sources-down";

const button = (name: string) => page.getByRole("button", { name, exact: true });

beforeEach(() => document.body.replaceChildren());
afterEach(() => void vi.useRealTimers());

const MILL: JobRecord = { id: "j1", title: "Mill Road", status: "working" };
const PINE: JobRecord = { id: "j2", title: "Pine Lane", status: "stopped", at_limit: true, presses: 1 };

const noteAnswer = vi.fn();
const parts = (apiJSON: unknown) =>
  only({
    jobs: { canAuto: () => true },
    errands: errandsTo(apiJSON),
    jobLine: { noteAnswer },
    store: { chatAt: "", messages: [], readChat: () => [] },
  });

function jobsDialog(...answers: unknown[]) {
  const { apiJSON, sent } = server(...answers);
  const toast = vi.fn();
  const host = { storage: { apiJSON }, toast } as unknown as ConsoleHost;
  createJobDialogs(host, parts(apiJSON)).jobsDialog();
  return { sent, toast };
}

test("the list looks again while a job is open, and the focus stays on its button", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const later = { jobs: [{ ...MILL, turns: 2 }, PINE] };
  const { sent } = jobsDialog({ jobs: [MILL, PINE] }, later, { jobs: [{ ...MILL, status: "done" }, PINE] });
  await vi.advanceTimersByTimeAsync(0);
  const stop = () => [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "Stop")!;
  const first = stop();
  first.focus();
  await vi.advanceTimersByTimeAsync(3000);
  expect(stop()).not.toBe(first);
  expect(document.activeElement).toBe(stop());
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent.map(([, options]) => options)).toEqual([{ wake: true }, { noWake: true }, { noWake: true }]);
});

test("once the list is closed, a press that ends later asks for nothing more", async () => {
  let stopped = (_: object) => {};
  const { sent } = jobsDialog({ jobs: [MILL] }, new Promise((answer) => (stopped = answer)), { jobs: [MILL] });
  await button("Stop").click();
  await button("Close").last().click();
  const before = sent.length;
  stopped({});
  await new Promise((over) => setTimeout(over));
  expect(sent).toHaveLength(before);
});

test("a job at its limit starts anew only once the owner is sure", async () => {
  const { sent, toast } = jobsDialog({ jobs: [PINE] }, { jobs: [{ id: "j3" }] }, { jobs: [PINE] });
  await button("Start a New Job").click();
  await button("Cancel").click();
  expect(sent).toHaveLength(1);
  await button("Start a New Job").click();
  await button("Start a New Job").last().click();
  await expect.poll(() => toast.mock.calls).toEqual([["A new job started on Pine Lane."]]);
  expect(sent[1]?.[1]?.json).toEqual({ jobs: [{ from_job: "j2" }], start_new: true });
  await button("Close").last().click();
});

test("an answer given in the list is kept in the job's chat, with its question", async () => {
  const asks = { ...MILL, question: "Which lot?" };
  jobsDialog({ jobs: [asks] }, {}, { jobs: [MILL] });
  await button("Answer…").click();
  await page.getByRole("textbox", { name: "Which lot?" }).fill("The north one");
  await button("Send").click();
  await expect.poll(() => noteAnswer.mock.calls).toEqual([[asks, "The north one", "Which lot?"]]);
  await button("Close").last().click();
});

test("a job that is being started isn't started again from the list opened anew", async () => {
  let answer = (_: unknown) => {};
  const apiJSON = vi.fn((path: string, options?: { method?: string }) =>
    options?.method ? new Promise((over) => (answer = over)) : Promise.resolve(path === "jobs" ? { jobs: [PINE] } : {}),
  );
  const host = { storage: { apiJSON }, toast: vi.fn() } as unknown as ConsoleHost;
  const { jobsDialog } = createJobDialogs(host, parts(apiJSON));
  jobsDialog();
  await button("Start a New Job").click();
  await button("Start a New Job").last().click();
  await button("Close").last().click();
  jobsDialog();
  await expect.element(button("Start a New Job")).toBeDisabled();
  answer({ jobs: [{ id: "j3" }] });
  await expect.element(button("Start a New Job")).toBeEnabled();
  await button("Close").last().click();
});

test("the window of sources that can't be reached closes with the last of them", async () => {
  const { apiJSON } = server({ open: true });
  const mark = document.createElement("button");
  document.body.append(mark);
  const host = { chat: { down: mark }, map: {}, edition: { MERRO: true }, storage: { apiJSON }, toast: vi.fn() };
  const { showDown } = createSourcesDown(host as unknown as ConsoleHost, only({}));
  const sources_down = [
    { id: "a", name: "Registry" },
    { id: "b", name: "Tax maps", blocked: true },
  ];
  showDown({ ...MILL, sources_down });
  expect([mark.hidden, mark.title]).toEqual([false, "Merro can't reach 2 services it needs"]);
  mark.click();
  const again = button("Try Again");
  const first = again.first().element();
  showDown({ ...MILL, turns: 9, sources_down });
  expect(again.first().element()).toBe(first);

  await again.first().click();
  await expect.poll(() => mark.title).toBe("Merro can't reach Tax maps");
  await again.click();
  await expect.poll(() => [mark.hidden, document.querySelector(".dlg")]).toEqual([true, null]);
});
