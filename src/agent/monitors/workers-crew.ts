import { h, listOf } from "../../base";
import { hint } from "./layout";
import type { Worker, Workers } from "./workers-answer";
import { doingOf, doingTip, finishedOf, subjectOf } from "./workers-words";

/** The server gives a worker its task for so long at a time. */
const LEASE_S = 150;

interface Shown {
  /** Several jobs are shown at once. */
  namesJobs: boolean;
  isTrainer: boolean;
}

/** The agent itself, and under it the server's workers. */
export function crew(answer: Workers, shown: Shown): HTMLElement[] {
  const own = listOf(answer.merro) as NonNullable<Workers["merro"]>;
  const rows = own.length
    ? own.map(agentRow)
    : [row("idle agent", h("p", { class: "hint", text: "Waiting for a job" }))];
  return [heading("Merro", own.length > 1 && `${own.length} jobs`), ...rows, ...workers(answer, !!own.length, shown)];
}

export const heading = (title: string, beside?: string | false): HTMLElement =>
  h("h3", {}, title, beside && h("span", { text: beside }));

function agentRow({ step, title, since }: NonNullable<Workers["merro"]>[number]): HTMLElement {
  const does = step ? h("b", { text: step.text || "Working" }) : h("span", { class: "muted", text: "Thinking" });
  const line = h("p", {}, does, title && h("span", { class: "muted", text: ` · ${title}` }));
  line.title = line.textContent;
  const name = h("p", {}, h("b", { text: "Merro" }), " ", h("span", { class: "muted", text: passed(since) }));
  return row(`agent working k-${step?.kind || "think"}`, name, line);
}

function passed(since = Date.now() / 1000): string {
  const minutes = Math.max(0, Math.round((Date.now() / 1000 - since) / 60));
  if (minutes < 1) return "just now";
  return minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)} h ${minutes % 60} min`;
}

function workers(answer: Workers, isAgentShown: boolean, shown: Shown): HTMLElement[] {
  const { plan, dispatcher, available, registered } = answer;
  const all = listOf(answer.helpers) as Worker[];
  const others = all.filter(({ id }) => id !== "main");
  const rows = isAgentShown ? others : all; // the agent's own rows say what its main thread does
  const hasNone = plan?.mode === "direct" && !others.length;
  const count = hasNone ? 0 : (available ?? registered ?? others.length);
  const notes = [
    hasNone && "This server has no workers: Merro works each job alone.",
    rows.length > 0 && dispatcher && !dispatcher.alive && heldUp(dispatcher.age_s),
    !rows.length && !hasNone && "No workers yet.",
  ];
  return [
    heading(`Workers${count ? ` · ${count} on this server` : ""}`, (rows.length > 0 || !hasNone) && "done"),
    ...notes.flatMap((note) => (note ? [hint(note)] : [])),
    ...rows.map((worker) => workerRow(worker, shown)),
  ];
}

const heldUp = (seconds = 0): string =>
  `Merro hasn't handed out work for ${Math.round(seconds / 60)} min, so its workers start and pause themselves for now.`;

function workerRow(worker: Worker, shown: Shown): HTMLElement {
  const { name = "", state, doing, fetched = 0, read = 0, filed = 0 } = worker;
  const look = doing ? `working k-${doing.kind}` : `${state}`;
  const tally = `${fetched} down, ${read} read${filed ? `, ${filed} filed` : ""}`;
  return row(
    look,
    h("p", {}, h("b", { text: name })),
    doing ? doingLine(doing, shown) : h("p", { class: "muted", text: waiting(worker) }),
    h("div", { class: "worker-done" }, h("b", { text: fetched + read + filed }), h("span", { text: tally })),
    shown.isTrainer && lease(doing?.lease_left_s),
    trail(listOf(worker.trail) as string[]),
  );
}

function doingLine(task: NonNullable<Worker["doing"]>, { namesJobs, isTrainer }: Shown): HTMLElement {
  const { kind, job_title } = task;
  const job = job_title && (namesJobs || kind === "locate") && h("span", { class: "muted", text: ` · ${job_title}` });
  return h("p", { title: doingTip(task, isTrainer) }, `${doingOf(kind)} `, h("b", { text: subjectOf(task) }), job);
}

function waiting({ state, trail }: Worker): string {
  if (state === "running") return "Starting: looking for its next task";
  if (state === "resting") return "Resting: no work it could take right now";
  if (state === "ready") return "Ready for a job";
  return listOf(trail).length ? "Waiting for the next task" : "Not started";
}

function lease(seconds?: number): HTMLElement {
  const bar = h("div", { class: "worker-lease" }, h("i"));
  if (seconds === undefined || seconds === null) return bar;
  const part = Math.max(0, seconds) / Math.max(LEASE_S, seconds);
  bar.querySelector("i")!.style.width = `${Math.round(part * 100)}%`;
  bar.title = `Lease: ${seconds} s left`;
  return bar;
}

const trail = (kinds: readonly string[]): HTMLElement =>
  h("div", { class: "worker-trail" }, ...kinds.map((kind) => h("i", { class: `k-${kind}`, title: finishedOf(kind) })));

const row = (look: string, ...parts: (HTMLElement | false)[]): HTMLElement =>
  h("div", { class: `worker ${look}` }, h("i", { class: "worker-dot" }), ...parts);
