import type { JobRecord, ReplyMessage } from "../../../agent/types";
import type { ChatMessage } from "../types";
import { isReply, jobIsOpen } from "./replies";
import type { Run } from "./run";

/** How long a start may still be on its way. */
const ON_ITS_WAY_MS = 60_000;

/**
 * The reply whose job was being started as the page was reloaded or the line dropped. The server may have started it
 * all the same, and no job is to run that nobody sees.
 */
export const lostStart = (messages: readonly ChatMessage[]): ReplyMessage | null =>
  messages.filter(isReply).findLast(({ toJob, sentAs, streaming }) => toJob && sentAs && !streaming) ?? null;

interface Known {
  /** What the server says of the message; null where it doesn't know messages by their ids. */
  run: Run | null;
  /** The server's jobs, newest first. */
  jobs: readonly JobRecord[];
  map: string;
  now: number;
}

/** The message's job, and the last of its events that the chat has; or what is known of a message without one. */
export type Started = { id: string; after: number } | "wait" | "never came" | "unheard";

export function startedAfterAll(
  lost: ReplyMessage,
  messages: readonly ChatMessage[],
  { run, jobs, map, now }: Known,
): Started {
  const known = new Map(messages.flatMap((one) => (isReply(one) && one.job ? [[one.job.id, one] as const] : [])));
  const id = run ? run.jobs[0] : jobs.find(isNew)?.id;
  if (id) return { id, after: known.get(id)?.job?.n ?? 0 };
  if (Math.abs(now - lost.at) < ON_ITS_WAY_MS) return "wait"; // a clock that was set meanwhile holds nothing up
  return run || lost.jobsBefore ? "never came" : "unheard";

  /** One of this project's that wasn't there before the message went, or the chat's own that has gone on since. */
  function isNew({ id, project, status, turns = 0 }: JobRecord): boolean {
    if (!lost.jobsBefore || (project?.map ?? "") !== map) return false;
    const before = lost.jobsBefore.find((one) => one.id === id);
    const own = known.get(id);
    if (!before) return !own;
    return !!own && !jobIsOpen(own) && (status !== before.status || turns > (before.turns ?? 0));
  }
}
