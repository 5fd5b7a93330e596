import { expect, test } from "vitest";
import type { ChatMessage, UserMessage } from "../../types";
import { conversation, userContent } from "./sent-text";

const user = (text: string, more: Partial<UserMessage> = {}): UserMessage => ({ role: "user", text, at: 1, ...more });

test("a message carries its project's lines and where its files are", () => {
  const attachments = [{ name: "plan.pdf", size: 2600, path: "/up/plan.pdf" }];
  const message = user("", { context: "Project: Howe\nMap: a.deedmap", attachments });
  const file = "\n\n[Attached file: plan.pdf (3 KB) saved on the agent host at /up/plan.pdf]";
  expect(userContent(message, false)).toBe(file);
  expect(userContent(message, true)).toBe(`\n\nOpen in Corvane:\n- Project: Howe\n- Map: a.deedmap${file}`);
});

test("the newest thirty messages go along, notes and what is empty not counted", () => {
  const context = "Map: a";
  const before: ChatMessage[] = Array.from({ length: 40 }, (_, n) => user(`${n}`, { context }));
  const newest = user("Now", { context });
  const chat: ChatMessage[] = [
    ...before,
    { role: "note", text: "A note", at: 1 },
    { role: "merro", content: " \n", at: 1 },
    user("", { files: ["never-sent.pdf"] }),
    newest,
    { role: "merro", content: "", at: 1, streaming: true },
  ];
  const sent = conversation(chat, newest);
  expect(sent).toHaveLength(30);
  expect([sent[0]!.content, sent[28]!.content]).toEqual(["11", "39"]);
  expect(sent[29]!.content).toBe("Now\n\nOpen in Corvane:\n- Map: a");
  expect(conversation(chat, { ...newest, fresh: true })).toHaveLength(1);
});
