import { expect, test } from "vitest";
import { ApiError } from "../../../../store";
import { madeUpConsole } from "../../made-up-console.fixture";
import { createCleared } from "./cleared";

test("what was written in another tab stays when this one keeps its chat", () => {
  const { parts, chat } = madeUpConsole();
  const key = "corvane.next.chat";
  localStorage.setItem(key, JSON.stringify([{ role: "user", text: "Written there", at: 1 }]));
  dispatchEvent(new StorageEvent("storage", { key }));
  expect(chat.log.textContent).toContain("Written there");
  parts.asking.add("note", "Written here");
  const kept = JSON.parse(localStorage.getItem(key)!) as { text: string }[];
  expect(kept.map(({ text }) => text)).toEqual(["Written there", "Written here"]);
});

test("nor does a reply that comes here, or one that came there meanwhile, go missing", async () => {
  let end = (_: unknown) => {};
  const { parts, chat } = madeUpConsole({ "POST chat": () => new Promise((answer) => (end = answer)) });
  const key = "corvane.next.chat";
  void parts.asking.askMerro("Asked here");
  await expect.poll(() => parts.asking.live?.sentAt).toBeTruthy();
  const there = [
    { role: "user", text: "Asked there", at: 1 },
    { role: "merro", content: "Told there", at: 2, elapsed: 1 },
  ];
  localStorage.setItem(key, JSON.stringify([...JSON.parse(localStorage.getItem(key)!), ...there]));
  dispatchEvent(new StorageEvent("storage", { key }));
  end(new Response('data: {"choices": [{"delta": {"content": "Told here"}}]}\n\ndata: [DONE]\n\n'));
  const all = ["Asked here", "Told here", "Asked there", "Told there"];
  const shown = () => [...chat.log.querySelectorAll(".chat-msg")].map(({ textContent }) => textContent.trim());
  await expect.poll(shown).toEqual(all.map((words) => expect.stringContaining(words)));
  const kept = JSON.parse(localStorage.getItem(key)!) as { text?: string; content?: string }[];
  expect(kept.map(({ text, content }) => text ?? content)).toEqual(all);
});

test("what was asked and answered here comes back when a tab that hadn't heard of it keeps its chat", async () => {
  const answer = () => new Response('data: {"choices": [{"delta": {"content": "Told"}}]}\n\ndata: [DONE]\n\n');
  const { parts, map } = madeUpConsole({ "POST chat": answer });
  await map.open("A/a.deedmap"); // the tests before this one have tabs of their own in the first chat
  const key = "corvane.next.chat:A/a.deedmap";
  const kept = () => JSON.parse(localStorage.getItem(key)!) as { text?: string; content?: string }[];
  const words = () => kept().map(({ text, content }) => text ?? content);
  const hear = (chat: object[]) => {
    localStorage.setItem(key, JSON.stringify(chat));
    dispatchEvent(new StorageEvent("storage", { key }));
  };
  const first = { role: "user", text: "First", at: 1 };
  hear([first]);
  await parts.asking.askMerro("Asked");
  const [, asked, told] = kept();
  hear([first]);
  expect(words()).toEqual(["First", "Asked", "Told"]);
  hear([first, asked!, { ...told, content: "", elapsed: undefined }]);
  expect(words()).toEqual(["First", "Asked", "Told"]);
  hear([]); // emptied there
  parts.asking.add("user", "Anew");
  expect(words()).toEqual(["Anew"]);
});

test("a question that never left this tab, and was then asked in another, stands there once", async () => {
  const { parts, chat, map } = madeUpConsole({
    "POST chat": () => {
      throw new ApiError("Away", { offline: true, merroCode: "unreachable" });
    },
  });
  await map.open("B/b.deedmap");
  await parts.asking.askMerro("Who owns lot 7?");
  const key = "corvane.next.chat:B/b.deedmap";
  const there = [
    { role: "user", text: "Who owns lot 7?", at: 1 },
    { role: "merro", content: "Nora Quist.", at: 2, elapsed: 1 },
  ];
  localStorage.setItem(key, JSON.stringify(there));
  dispatchEvent(new StorageEvent("storage", { key }));
  expect([...chat.log.children].map(({ textContent }) => textContent!.trim())).toEqual([
    "Who owns lot 7?",
    "Nora Quist.",
  ]);
});

test("a chat that another tab emptied stays empty, though this one kept it a moment later", async () => {
  const { parts, map, host, sent } = madeUpConsole({ "POST chat": () => new Promise(() => {}) });
  await map.open("C/c.deedmap");
  parts.asking.add("user", "Who owns lot 7?");
  void parts.asking.askMerro("And lot 8?");
  await expect.poll(() => sent.map(([route]) => route)).toContain("POST chat");
  const key = "corvane.next.chatsCleared";
  createCleared(host.settings).note("C/c.deedmap");
  parts.store.saveChat();
  dispatchEvent(new StorageEvent("storage", { key, oldValue: null, newValue: localStorage.getItem(key) }));
  expect([parts.store.messages, parts.asking.live]).toEqual([[], null]);
  expect(localStorage.getItem("corvane.next.chat:C/c.deedmap")).toBe("[]");
});
