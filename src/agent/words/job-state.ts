import type { AnyJob, Clock } from "./types";

// What a job's record says, whichever of its two spellings it is in.

export const OPEN: ReadonlySet<string> = new Set(["queued", "working"]);

export const isOpen = ({ status }: AnyJob): boolean => OPEN.has(status ?? "");

/** Of a stopped job alone. */
export const stopKind = (job: AnyJob): string =>
  job.status === "stopped" ? (job.stopKind ?? job.stop_kind ?? "") : "";

/** Of a waiting job alone. */
export const pause = ({ status, pause }: AnyJob): string => (status === "waiting" ? (pause ?? "") : "");

export const questions = (job: AnyJob): unknown[] => (Array.isArray(job.questions) ? job.questions : []);

export const hasAsked = (job: AnyJob): boolean => questions(job).length > 0 || !!job.question;

export const isAutoOff = (job: AnyJob): boolean => !!(job.autoOff ?? job.auto_off);

const clockTime: Clock = (seconds) =>
  new Date(seconds * 1000).toLocaleTimeString([], { hour: "numeric", minute: "2-digit" });

/** The job's plain status. "in about 25 minutes" is a clock time, which stays true however late it is read. */
export function say(job: AnyJob, clock = clockTime): string {
  const { words, at } = job.sayAt ?? job.say_at ?? {};
  const said = String(job.say ?? "");
  return words && at ? said.replace(words, () => `after about ${clock(at)}`) : said;
}

/** What the server keeps: it is read on another day. */
export const sayLater = (job: AnyJob): string => String(job.sayLater || job.say_later || job.say || "");

/** A question, once labelled as the agent's. */
export function asks(question: unknown): string {
  const words = String(question ?? "").trim();
  const isLabelled = words.startsWith("Merro asks: ") || words.startsWith("Merro's question for you:");
  return words && !isLabelled ? `Merro asks: ${words}` : words;
}

/** Whether a question waits for the owner. An earlier one survives a stop; a stop by itself is none. */
export function hasQuestion(job: AnyJob): boolean {
  if (isOpen(job)) return !!job.question;
  if (questions(job).length > 0) return true;
  if (job.question && job.status !== "done") return true;
  return job.status === "waiting" && !pause(job) && !String(job.reason ?? "").startsWith("Auto is off");
}

export const answerGoesOn = (job: AnyJob): boolean => job.answerGoesOn !== false && job.answer_goes_on !== false;

/** Whether Continue carries the job on. A held one resumes by itself. */
export function canContinue(job: AnyJob): boolean {
  if (job.status === "stopped") return !job.held;
  if (job.status === "done") return !!job.unfinished;
  return job.status === "failed" || pause(job) === "progress" || pause(job) === "target";
}

export const stoppedForContinue = (job: AnyJob): boolean =>
  (job?.status === "stopped" || job?.status === "failed") && canContinue(job);

export function checkpoint(job: AnyJob): { choice: string; label: string }[] {
  const choices = job.checkpoint?.choices;
  return pause(job) === "checkpoint" && Array.isArray(choices) ? choices : [];
}

export function checkpointAt(job: AnyJob): number | undefined {
  const at = job.checkpoint?.at;
  return Number.isInteger(at) ? at : undefined;
}
