import { CorvaneJobWords } from "../../../agent/replies";
import type { ReplyMessage } from "../../../agent/types";
import type { ChatMessage, LiveReply } from "../types";
import { type Errand, isInDoubt, isUnsent } from "./asking/errand";

/** Its Auto job is queued or working. */
export const jobIsOpen = ({ job }: ReplyMessage): boolean => !!job && CorvaneJobWords.OPEN.has(job.status);

/** More of it may come. An ask that ends leaves the time it took, and a reply from the server's log is marked as there. */
export const isUnfinished = (reply: ReplyMessage): boolean =>
  !!reply.streaming ||
  jobIsOpen(reply) ||
  (!reply.job && reply.elapsed === undefined && !reply.synced && !reply.error && !reply.stopped);

/** The record of a question, or of the one that a reply answers, until the reply has ended. */
function errandAt(messages: readonly ChatMessage[], place: number): Errand | undefined {
  const message = messages[place]!;
  const question = isReply(message) ? messages[place - 1] : message;
  return question?.role === "user" ? question.errand : undefined;
}

/** A question that never left the page, or is known not to have come; or its reply, which says so. */
export function isUnsentAt(messages: readonly ChatMessage[], place: number): boolean {
  const errand = errandAt(messages, place);
  return !!errand && isUnsent(errand);
}

/** The agent is at it, and its reply comes to another tab. */
export const comesElsewhere = (messages: readonly ChatMessage[], reply: ReplyMessage): boolean =>
  !reply.streaming && errandAt(messages, messages.indexOf(reply))?.fate.is === "begun";

/** Nobody knows whether the agent has the question: no work is shown that may not be happening. */
export const isUnheard = (live: LiveReply | null): boolean =>
  !!live?.question?.errand && isInDoubt(live.question.errand);

export const isReply = (message: ChatMessage): message is ReplyMessage => message.role === "merro";

/** The ask's running steps are over, however it ended. */
export function endReply(reply: ReplyMessage): void {
  reply.streaming = false;
  delete reply.thinking;
  delete reply.recovering;
  for (const step of reply.steps ?? []) if (step.status === "running") step.status = "completed";
}
