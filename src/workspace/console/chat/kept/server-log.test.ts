import { expect, test } from "vitest";
import type { AutoJob, ReplyMessage } from "../../../../agent/types";
import type { ChatMessage } from "../../types";
import { chatOf, linesOf, unsent } from "./server-log";

const job = (more: Partial<AutoJob>): AutoJob => ({ id: "j1", status: "working", n: 0, turns: 2, ...more });
const reply = (more: Partial<ReplyMessage>): ReplyMessage => ({
  role: "merro",
  content: "",
  at: 5,
  elapsed: 1,
  ...more,
});
const asked: ChatMessage = { role: "user", text: "For the agent alone", shown: "Research lot 7", at: 1 };

const sent = (...messages: ChatMessage[]) => linesOf(unsent(messages)).map(({ id, text }) => [id, text]);

test("the server hears of each message once it is whole", () => {
  const account = { seconds: 3, steps: 1, lines: [{ m: "ok", t: "Read a deed" }], at: 9 };
  const lines = linesOf(unsent([{ ...asked, id: "m1" }, reply({ id: "m2", content: "Found.", account })]));
  expect(lines).toEqual([
    { id: "m1", role: "user", text: "Research lot 7", at: 1 },
    { id: "m2", role: "merro", text: "Found.", at: 5, account: { seconds: 3, steps: 1, lines: account.lines } },
  ]);
  const after = (is: "here" | "on its way" | "never came", to: "turn" | "new job" = "turn"): ChatMessage => ({
    ...asked,
    errand: { id: "m1", map: "", to, auto: true, fate: { is } },
  });
  expect(
    sent(
      reply({ content: "Half a", streaming: true }),
      reply({ content: "Reloaded in the midd", elapsed: undefined }),
      reply({ content: "At work", job: job({}) }),
      { role: "note", text: "Gone", at: 2, act: { label: "Open Project", open: "b" } },
      after("on its way", "new job"), // may still be taken back
      reply({ streaming: true }),
      after("here"), // its files are still on their way, in this tab or another
      reply({ elapsed: undefined }),
      after("never came"), // may be sent again
      reply({ error: "This didn't reach Merro." }),
    ),
  ).toEqual([]);
  expect(sent(after("on its way"))).toHaveLength(1);
});

test("a job's line has the id under which the server writes it itself", () => {
  const waits = job({ status: "waiting", question: "Which lot?", saidN: 1 });
  expect(sent(reply({ id: "m3", content: "I looked.", job: waits }))).toEqual([["j1-q2-1", "Merro asks: Which lot?"]]);
});

test("a chat read back leaves out what was there before the owner emptied it", () => {
  const lines = [
    { id: "1", role: "user", text: "Old", at: 10 },
    { id: "2", role: "merro", text: "New", at: 20 },
    { id: "3", role: "merro", text: 7, at: 30 },
  ];
  expect(chatOf(lines, 15_000)).toEqual([{ role: "merro", content: "New", at: 20_000, id: "2", synced: true }]);
});
