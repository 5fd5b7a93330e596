import { expect, test } from "vitest";
import type { WorkEvent } from "../../agent/types";
import { jobOf, only, server } from "./stand-ins.fixture";
import { createTranscript } from "./transcript";
import type { ChatMessage, ConsoleHost } from "./types";

function transcript(messages: ChatMessage[], ...answers: unknown[]) {
  const { apiJSON, sent } = server(...answers);
  const copy = { remove() {} };
  const host = { chat: { copy }, edition: {}, map: { doc: { title: "Lot 14" } }, storage: { apiJSON } };
  const jobLine = { jobWord: () => "Done", jobText: () => "All found." };
  return { ...createTranscript(host as unknown as ConsoleHost, only({ store: { messages }, jobLine })), sent };
}

const t = 1_700_000_000;
const EVENTS: WorkEvent[] = [
  { type: "reasoning", t, n: 1, text: "I" },
  { type: "reply", t, n: 1, text: "The" },
  { type: "reasoning", t: t * 1000, n: 1, text: "I look." },
  { type: "reply", t, n: 1, text: "x".repeat(4001) },
  { type: "step", t, tool: "terminal", label: "cat", seen: "Reading" },
];

test("the conversation is written down with what went on inside, gaps and all", async () => {
  const messages: ChatMessage[] = [
    { role: "user", text: "Lot 14?\nProject: Lot 14", shown: "Lot 14?", at: 1 },
    { role: "merro", content: "", at: 2, turn: "t1", stopped: true, steps: [{ id: "s", text: "Read", kind: "read" }] },
    { role: "merro", content: "Found.", at: 3, work: "w 1", job: jobOf() },
    { role: "merro", content: "Hello.", at: 4 },
  ];
  const work = { running: true, seconds: 2.4, events: EVENTS, billed: { requests: 1, output_tokens: 5, usd: 0.05 } };
  const { transcriptText, sent } = transcript(messages, new Error("gone"), work);
  const [head, ...lines] = (await transcriptText()).split("\n");
  const at = new Date(t * 1000).toLocaleTimeString();
  expect(head).toMatch(/^Corvane conversation · Lot 14 · /);
  expect(lines).toEqual([
    ...["", "=== You", "Lot 14?", "", "--- What Corvane told Merro", "Lot 14?", "Project: Lot 14", ""],
    ...["=== Merro (stopped)", "Steps the customer saw:", "  1. Read", "(no reply text)"],
    ...["", "--- Under the hood: not kept on the server any more", ""],
    ...["=== Merro (Auto · Done: All found.)", "Found."],
    ...["", "--- Under the hood (turn w 1, still running, 2 s)"],
    ...[`[${at}] Thinking:`, "I look."],
    ...[`[${at}] Reply as written:`, "x".repeat(4000), "[… 1 more characters]"],
    `[${at}] Ran terminal: cat (customer saw: Reading)`,
    ...["Use: 1 model calls, 0 in, 0 cached, 5 out, $0.0500", ""],
    ...["=== Merro", "Hello.", ""],
  ]);
  expect(sent.map(([path]) => path)).toEqual(["trainer/work?turn=t1&since=0", "trainer/work?turn=w%201&since=0"]);
});

test("a reply is called by the question before it", () => {
  const question = { role: "user", text: `Who  owns ${"it ".repeat(20)}`, at: 1 } as const;
  const reply = { role: "merro", content: "", at: 0 } as const;
  const { workLabel } = transcript([question, reply, { role: "user", text: "Later", at: 3 }]);
  expect(workLabel(reply)).toBe(`Reply: "Who owns ${"it ".repeat(13)}…"`);
});
