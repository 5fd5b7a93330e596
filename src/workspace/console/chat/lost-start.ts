import type { JobRecord, ReplyMessage } from "../../../agent/types";
import type { ChatMessage } from "../types";
import { isReply, jobIsOpen } from "./replies";

/** How long a start may still be on its way, and how far the server's clock may stand from ours. */
const ON_ITS_WAY_MS = 60_000;
const CLOCKS_APART_MS = 120_000;

/**
 * The reply whose job was being started as the page was reloaded or the line dropped. The server may have started it
 * all the same, and no job is to run that nobody sees.
 */
export const lostStart = (messages: readonly ChatMessage[]): ReplyMessage | null =>
  messages.findLast((message): message is ReplyMessage => isReply(message) && !!message.toJob && !message.streaming) ??
  null;

/**
 * Its job among the server's, newest first: one of this project's that the chat doesn't know, or knows as ended and
 * that was carried on. "wait" while it may still come.
 */
export function startedAfterAll(
  { at }: ReplyMessage,
  messages: readonly ChatMessage[],
  { jobs, map, now }: { jobs: readonly JobRecord[]; map: string; now: number },
): (JobRecord & { after: number }) | "wait" | null {
  const known = new Map(messages.flatMap((one) => (isReply(one) && one.job ? [[one.job.id, one] as const] : [])));
  for (const job of jobs) {
    if ((job.project?.map ?? "") !== map || (job.updated ?? 0) * 1000 < at - CLOCKS_APART_MS) continue;
    const before = known.get(job.id);
    if (!before) return { ...job, after: 0 };
    const goesOn = job.status !== before.job!.status || (job.turns ?? 0) > before.job!.turns;
    if (!jobIsOpen(before) && goesOn) return { ...job, after: before.job!.n };
  }
  return now - at < ON_ITS_WAY_MS ? "wait" : null;
}
