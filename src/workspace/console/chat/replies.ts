import { CorvaneJobWords } from "../../../agent";
import type { ReplyMessage } from "../../../agent/types";
import type { ChatMessage } from "../types";

/** Its Auto job is queued or working. */
export const jobIsOpen = ({ job }: ReplyMessage): boolean => !!job && CorvaneJobWords.OPEN.has(job.status);

/**
 * A plain reply whose end the page never saw, for it was reloaded meanwhile: an ask that ends leaves the time it took,
 * and a reply that came from the server's log is marked as being there.
 */
export const wasInterrupted = (reply: ReplyMessage): boolean =>
  !reply.streaming && !reply.job && reply.elapsed === undefined && !reply.synced && !reply.error && !reply.stopped;

/** Its question left the page, as far as is known. */
export const hasLeft = ({ sentAs, turn, job }: ReplyMessage): boolean => !!(sentAs || turn || job);

/** More of it may come. */
export const isUnfinished = (reply: ReplyMessage): boolean =>
  !!reply.streaming || jobIsOpen(reply) || wasInterrupted(reply);

export const isReply = (message: ChatMessage): message is ReplyMessage => message.role === "merro";

/** The ask's running steps are over, however it ended. */
export function endReply(reply: ReplyMessage): void {
  reply.streaming = false;
  delete reply.thinking;
  delete reply.recovering;
  for (const step of reply.steps ?? []) if (step.status === "running") step.status = "completed";
}
