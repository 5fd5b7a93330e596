import { expect, test } from "vitest";
import type { ReplyMessage } from "../../../agent/types";
import { madeUpConsole } from "../made-up-console.fixture";

test("a project that opened while the reply came isn't opened again over the one the owner went to since", async () => {
  const { parts, map, toasts } = madeUpConsole();
  const content =
    'CORVANE: {"action": "map.open", "args": {"path": "A/a.deedmap"}}\nCORVANE: {"action": "window.open", "args": {"window": "doc"}}\n';
  const reply: ReplyMessage = { role: "merro", content, at: 1, streaming: true };
  parts.actions.openEarly(reply);
  await expect.poll(() => map.path).toBe("A/a.deedmap");
  await map.open("B/b.deedmap");
  parts.actions.runMerroActions(reply);
  await expect.poll(() => toasts.at(-1)).toBe("Merro opened the doc window.");
  expect(map.path).toBe("B/b.deedmap");
});

test("a reply takes the owner nowhere any more once they have opened a project themselves", async () => {
  const { parts, map, toasts } = madeUpConsole();
  await map.open("own.deedmap");
  const line = (action: string, args: object) => `CORVANE: ${JSON.stringify({ action, args })}\n`;
  const opens = ["A/a", "B/b"].map((path) => line("map.open", { path })).join("");
  parts.actions.runMerroActions({ role: "merro", content: opens + line("window.open", { window: "doc" }), at: 1 });
  await expect.poll(() => map.path).toBe("A/a");
  await map.open("own.deedmap");
  await expect.poll(() => toasts.at(-1)).toBe("Merro opened a project, opened the doc window.");
  expect(map.path).toBe("own.deedmap");
});

test("the chat goes along with the project that a reply opens, and with no other", async () => {
  const { parts, map } = madeUpConsole();
  const { open } = map;
  await open("A/a.deedmap");
  parts.store.messages.push({ role: "user", text: "Where is lot 7?", at: 1 });
  map.open = async () => false;
  await parts.following.openFromReply("B/b.deedmap");
  map.open = open;
  await open("C/c.deedmap");
  expect(parts.store.messages).toEqual([]);

  await open("A/a.deedmap");
  await parts.following.openFromReply("B/b.deedmap");
  expect(parts.store.messages).toMatchObject([{ text: "Where is lot 7?" }]);

  map.open = async () => false;
  const overtaken = parts.following.openFromReply("D/d.deedmap");
  map.open = (path) => overtaken.then(() => open(path));
  await parts.following.openFromReply("D/d.deedmap"); // at the reply's end
  expect(parts.store.messages).toMatchObject([{ text: "Where is lot 7?" }]);
});
