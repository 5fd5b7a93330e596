import type { ReplyMessage } from "../../../../agent/types";
import type { ChatMessage } from "../../types";
import { isReply } from "../replies";
import type { Errand, Fate, JobsBefore } from "./errand";

/** What older pages kept with a reply, to tell what had become of its message. */
interface OlderReply extends ReplyMessage {
  toJob?: true | "stopped";
  sentAs?: string;
  jobsBefore?: JobsBefore;
  unsent?: boolean;
}

/** Null for a message whose end was known. */
export function olderErrand(reply: OlderReply, map: string, id = ""): Errand | null {
  const { toJob, sentAs, jobsBefore, unsent, turn, at } = reply;
  const hasEnded = reply.elapsed !== undefined || !!reply.error || !!reply.stopped || !!reply.synced || !!reply.job;
  const fate = ((): Fate | null => {
    if (unsent) return { is: "never came" };
    if (toJob && sentAs) return { is: "on its way" };
    if (hasEnded) return null;
    if (turn) return { is: "begun", run: { turn } };
    return { is: sentAs ? "on its way" : "never came" };
  })();
  if (!fate) return null;
  return {
    id: sentAs ?? id,
    map,
    to: toJob ? "new job" : "turn",
    auto: !!toJob,
    before: jobsBefore,
    left: at,
    lost: at,
    stop: toJob === "stopped" || undefined,
    fate,
  };
}

/** A chat as an older page kept it, with the records that its messages would have now. */
export function fromOlder(messages: ChatMessage[], map: string): ChatMessage[] {
  messages.forEach((reply, place) => {
    const question = messages[place - 1];
    if (!isReply(reply) || question?.role !== "user") return;
    const { toJob, sentAs, jobsBefore, unsent, ...rest } = reply as OlderReply;
    const errand = olderErrand(reply, map, question.id);
    if (errand && !question.errand) messages[place - 1] = { ...question, id: errand.id || question.id, errand };
    if (toJob === "stopped") rest.stopped = true;
    if (toJob || sentAs || unsent) messages[place] = rest;
  });
  return messages;
}
