import { CorvaneJobWords } from "../../../agent/replies";
import type { AutoJob, ReplyMessage } from "../../../agent/types";
import { isReply, jobIsOpen } from "../chat/replies";
import type { ChatMessage } from "../types";

/** The reply that holds the chat's current job: the last one, or an earlier one whose job still waits for its owner. */
export function currentJob(messages: readonly ChatMessage[]): ReplyMessage | null {
  const replies = messages.filter((message) => isReply(message) && !cameToNothing(message)) as ReplyMessage[];
  const last = replies.at(-1);
  if (last?.job) return last;
  const latest = replies.findLast(({ job }) => job);
  return latest?.job && isOwners(latest.job) ? latest : null;
}

/** An ask that failed, or was stopped, before anything came of it: the job that it was for still waits for the next one. */
const cameToNothing = ({ job, error, stopped, content }: ReplyMessage): boolean =>
  !job && !content && (!!error || !!stopped);

/** The newest reply whose job still goes on. It need not be the last one: the chat may have gone on without it. */
export function openJob(messages: readonly ChatMessage[]): ReplyMessage | null {
  const newest = new Map(messages.filter(isReply).flatMap((reply) => (reply.job ? [[reply.job.id, reply]] : [])));
  return [...newest.values()].findLast(jobIsOpen) ?? null;
}

/** Plain chat turns came after it, and still the next message, or a press, is for this job. */
function isOwners(job: AutoJob): boolean {
  const { status, choices } = job;
  const atLimit = job.atLimit ?? (job as { at_limit?: boolean }).at_limit; // older copies have the server's name
  return (
    (status === "waiting" && !!choices?.length) ||
    (!CorvaneJobWords.OPEN.has(status) && !CorvaneJobWords.answerGoesOn(job)) ||
    (status === "stopped" && !!atLimit)
  );
}
