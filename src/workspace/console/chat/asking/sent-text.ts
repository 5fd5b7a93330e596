import { MerroChat } from "../../../../agent/replies";
import type { SentMessage } from "../../jobs/parts";
import type { ChatMessage, UserMessage } from "../../types";

/** How many messages go along with each ask, the new one included: each costs the agent tokens. */
const HISTORY = 30;

/** A message as the agent is sent it. Only the newest carries the open project's lines. */
export function userContent({ text, context, attachments }: UserMessage, withContext: boolean): string {
  const lines = withContext && context ? `\n\nOpen in Corvane:\n${context.split("\n").map(asItem).join("\n")}` : "";
  const files = (attachments ?? []).map(
    ({ name, size, path }) => `\n\n[Attached file: ${name} (${kilobytes(size)}) saved on the agent host at ${path}]`,
  );
  return [text ?? "", lines, ...files].join("");
}

/** The conversation up to the new message, oldest first. */
export function conversation(messages: readonly ChatMessage[], newest: UserMessage): SentMessage[] {
  const before = newest.fresh ? [] : messages.slice(0, Math.max(0, messages.indexOf(newest)));
  const said = [...before.filter(isSaid).slice(1 - HISTORY), newest];
  return said.map((message) =>
    message.role === "merro"
      ? { role: "assistant", content: MerroChat.forMerro(message.content) }
      : { role: "user", content: userContent(message as UserMessage, message === newest) },
  );
}

/** A message whose files never got through has nothing to say either. */
function isSaid(message: ChatMessage): boolean {
  if (message.role === "user") return userContent(message, false).trim() !== "";
  return message.role === "merro" && message.content.trim() !== "";
}

/** A task's message brings the lines along in its own words. */
export const hasContext = (text: string): boolean => text.includes("\nOpen in Corvane:\n");

const asItem = (line: string): string => `- ${line}`;

export const kilobytes = (bytes: number): string => `${Math.max(1, Math.round(bytes / 1024))} KB`;
