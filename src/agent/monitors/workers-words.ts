import type { QueuedTask, Task, Worker } from "./workers-answer";

/** What a task is called: on its chip, while it is done, while it waits, and in the trail of what is finished. */
const TASKS: Readonly<Record<string, readonly [chip: string, doing: string, queued: string, finished: string]>> = {
  locate: ["find", "Finding", "Find", "Found the newest deed"],
  fetch: ["download", "Downloading", "Download", "Downloaded"],
  read: ["read", "Reading", "Read", "Read"],
  file: ["file", "Filing", "File", "Filed into the project"],
  sheet: ["sheet", "Sizing", "Work on", "Sized"],
};

const ENDINGS = new Map([
  ["pause", "Ran out of time and paused"],
  ["lost", "Stopped answering: its task went back on the list"],
]);

const MARKS = new Map([
  ["resume", ": a worker ran out of time on it and kept its place"],
  ["retry", ": a worker stopped answering on it"],
]);

const wordsOf = (kind: string) =>
  Object.hasOwn(TASKS, kind) ? TASKS[kind]! : ([kind, "Working on", "Work on", kind] as const);

export const chipOf = (kind: string): string => wordsOf(kind)[0];
export const doingOf = (kind: string): string => wordsOf(kind)[1];
export const finishedOf = (kind: string): string => ENDINGS.get(kind) ?? wordsOf(kind)[3];

/** "deed 1519/222". */
const deedOf = ({ book_page }: Task): string => {
  if (!book_page) return "a task";
  return /^\d/.test(book_page) ? `deed ${book_page}` : book_page;
};

/** What the task is on, without its job. */
export const subjectOf = (task: Task): string => (task.kind === "locate" ? "the newest deed" : deedOf(task));

/** What a worker does, in a sentence. A trainer also reads how often the task was tried. */
export function doingTip(task: NonNullable<Worker["doing"]>, isTrainer: boolean): string {
  const { kind, job_title, attempts = 0 } = task;
  const job = job_title ? ` ${kind === "locate" ? "of" : "for"} ${job_title}` : "";
  const tries = isTrainer && attempts > 1 ? ` (try ${attempts})` : "";
  return `${doingOf(kind)} ${subjectOf(task)}${job}${tries}`;
}

export function queuedTip(task: QueuedTask): string {
  const { kind, job_title, mark = "" } = task;
  const where = `${kind === "file" ? " into the project" : ""}${job_title ? ` for ${job_title}` : ""}`;
  const wait = waitOf(task);
  const waits = wait ? `; it waits about ${wait} min before a worker takes it again` : "";
  return `${wordsOf(kind)[2]} ${subjectOf(task)}${where}${MARKS.get(mark) ?? ""}${waits}`;
}

/** In minutes; 0 when it doesn't wait. */
export const waitOf = ({ wait_s = 0 }: QueuedTask): number => (wait_s > 0 ? Math.max(1, Math.round(wait_s / 60)) : 0);
