import type { ReplyMessage } from "../../../agent/types";
import type { Later } from "../context";
import type { ChatMessage } from "../types";
import { isReply } from "./replies";

/** The words of a question that never came stand in the message box again. A page that was reloaded has lost its files. */
export function putBack(reply: ReplyMessage, { store, form }: Pick<ReturnType<Later>, "store" | "form">): void {
  const question = store.messages[store.messages.indexOf(reply) - 1];
  if (question?.role !== "user") return;
  const { text, shown, files } = question;
  if (files?.length) reply.error = `This didn't reach Merro. Attach ${files.join(", ")} again, then send it.`;
  if (!shown) form.giveBack(text);
}

/** A question that never came, or its reply, which says so. */
export const neverCame = (messages: readonly ChatMessage[], place: number): boolean =>
  messages.slice(place, place + 2).some((message) => isReply(message) && message.unsent);

/** Sent again, a question takes the place of the one that never came: the chat has it once, and so has the agent. */
export function withoutUnsent(messages: ChatMessage[], text: string): ChatMessage[] {
  const [question, reply] = messages.slice(-2);
  const isAgain = question?.role === "user" && question.text === text && reply && isReply(reply) && reply.unsent;
  return isAgain ? messages.slice(0, -2) : messages;
}
