import { h, listOf } from "../../base";
import { hint } from "./layout";
import type { QueuedTask, Workers } from "./workers-answer";
import { heading } from "./workers-crew";
import { chipOf, queuedTip, waitOf } from "./workers-words";

const LEGEND = [
  ["locate", "finding the newest deed"],
  ["fetch", "downloading"],
  ["read", "reading"],
  ["file", "filing into the project"],
  ["pause", "paused, out of time"],
  ["lost", "stopped answering, task returned"],
] as const;

/** The tasks that wait, in the order workers will take them. */
export function upNext(answer: Workers, namesJobs: boolean): HTMLElement[] {
  const { queued = 0, counts = {} } = answer;
  const tasks = listOf(answer.queue) as QueuedTask[];
  const more = queued - tasks.length;
  const list = tasks.length
    ? [h("ol", {}, ...tasks.map((task) => taskRow(task, namesJobs))), ...(more > 0 ? [hint(`+ ${more} more`)] : [])]
    : [hint(whyNone(counts))];
  return [heading("Up next", `${queued} queued`), ...list, totals(counts)];
}

function taskRow(task: QueuedTask, namesJobs: boolean): HTMLElement {
  const { kind, book_page = "", job_title, mark } = task;
  const wait = waitOf(task);
  return h(
    "li",
    { title: queuedTip(task) },
    h("span", { class: `task-chip k-${kind}`, text: chipOf(kind) }),
    h("span", { text: kind === "locate" ? "newest deed" : book_page }),
    namesJobs && job_title && h("span", { class: "muted", text: job_title }),
    mark && h("span", { class: "task-tag", text: mark }),
    wait > 0 && h("span", { class: "task-tag", text: `in ${wait} min` }),
  );
}

function whyNone({ working, done }: NonNullable<Workers["counts"]>): string {
  if (working) return "Nothing waiting: every task is taken.";
  return done ? "Nothing left: every task is done." : "Nothing queued.";
}

function totals({ working = 0, done = 0, ruled_out = 0, held, failed }: NonNullable<Workers["counts"]>): HTMLElement {
  const shown = [
    ["Working", working] as const,
    ["Done", done] as const,
    ["Ruled out", ruled_out] as const,
    ...(held ? [["Waiting on Merro", held] as const] : []),
    ...(failed ? [["Failed", failed] as const] : []),
  ];
  const counts = shown.map(([label, count]) => h("span", {}, `${label} `, h("b", { text: count })));
  return h("p", { class: "task-totals" }, ...counts);
}

/** What the squares and dots mean. */
export const legend = (): HTMLElement =>
  h(
    "p",
    { class: "workers-legend" },
    ...LEGEND.map(([kind, words]) => h("span", {}, h("i", { class: `k-${kind}` }), words)),
  );
