import { expect, test } from "vitest";
import { madeUpConsole } from "../made-up-console.fixture";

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
