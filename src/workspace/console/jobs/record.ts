import { CorvaneJobWords } from "../../../agent/replies";
import type { AutoJob, JobRecord } from "../../../agent/types";
import { isRecord, listOf, recordOf } from "../../../base";

type Read = (value: unknown) => unknown;

const text: Read = (value) => (value === undefined || value === null ? "" : String(value));
const number: Read = (value) => (Number.isFinite(value) ? value : 0);
const flag: Read = (value) => value === true;
const list: Read = (value) => listOf(value);
const record: Read = (value) => (isRecord(value) ? value : null);

/** Each of the page's fields with the server's name for it, and how it is read: what isn't sent reads as empty. */
const FIELDS: Partial<Record<keyof AutoJob, [keyof JobRecord, Read]>> = {
  status: ["status", text],
  turns: ["turns", number],
  reason: ["reason", text],
  summary: ["summary", text],
  say: ["say", text],
  sayLater: ["say_later", text],
  sayAt: ["say_at", record],
  question: ["question", text],
  questions: ["questions", list],
  autoOff: ["auto_off", flag],
  atLimit: ["at_limit", flag],
  held: ["held", (value) => value ?? ""],
  briefLine: ["brief_line", text],
  updated: ["updated", number],
  stopKind: ["stop_kind", text],
  pause: ["pause", text],
  unfinished: ["unfinished", flag],
  saidN: ["said_n", number],
  answerGoesOn: ["answer_goes_on", (value) => value !== false],
  checkpoint: ["checkpoint", record],
  choices: ["choices", list],
  helperFilings: ["helper_filings", (value) => listOf(value).map(saidOf).filter(Boolean)],
  taken: ["taken", list],
  keptUntil: ["kept_until", number],
};

const saidOf = (filing: unknown): unknown => text(recordOf(filing).said);

/** Brings the page's copy up to date with a look at the job. */
export function takeRecord(job: AutoJob, answer: Record<string, unknown>): void {
  takeFields(job, answer, () => true);
}

/** The same from an answer that tells only what has changed. */
export function takeChanges(job: AutoJob, answer: Record<string, unknown>): void {
  takeFields(job, answer, (name) => name in answer);
}

function takeFields(job: AutoJob, answer: Record<string, unknown>, isTold: (name: string) => boolean): void {
  const fresh = Object.entries(FIELDS)
    .filter(([, [name]]) => isTold(name))
    .map(([field, [name, read]]) => [field, read(answer[name])]);
  Object.assign(job, Object.fromEntries(fresh));
  // Its own Auto counts while it goes on, and says how the next answer carries it on.
  if (!CorvaneJobWords.OPEN.has(job.status) && job.status !== "waiting") job.autoOff = false;
  const { map } = recordOf(answer.project);
  if (typeof map === "string" && map) job.map = map;
}
