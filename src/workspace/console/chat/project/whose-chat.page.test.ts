import { expect, test } from "vitest";
import { madeUpConsole } from "../../made-up-console.fixture";
import type { ChatMessage } from "../../types";

const said = (text: string): ChatMessage => ({ role: "user", text, at: Date.now() });

test("a project that was made where a deleted one lay opens without the deleted one's chat", async () => {
  const { parts, map, host } = madeUpConsole();
  const texts = () => parts.store.messages.map((message) => message.role === "user" && message.text);
  async function open(begun: string, ...news: string[]) {
    await map.open("/A/a.deedmap");
    Object.assign(map.doc!, { chain: "a.chain" });
    Object.assign(host.chain, { path: "/A/a.chain", doc: { revisions: [{ rev: 1, at: begun }] } });
    parts.store.messages.push(...news.map(said));
    parts.following.checkBegun();
    parts.store.saveChat();
    const shown = texts();
    await map.open("/B/b.deedmap");
    return shown;
  }
  expect(await open("2026-01-02T10:00:00Z", "Of the deleted one")).toEqual(["Of the deleted one"]);
  expect(await open("2026-01-02T10:00:00Z")).toEqual(["Of the deleted one"]);
  expect(await open("2026-02-03T10:00:00Z", "Of the new one")).toEqual(["Of the new one"]);
  expect(await open("2026-02-03T10:00:00Z")).toEqual(["Of the new one"]);
});

test("of a project's chat only the last conversation goes with another project that a reply opens", async () => {
  const { parts, map } = madeUpConsole();
  await map.open("/B/b.deedmap");
  await map.open("/A/a.deedmap");
  parts.store.messages.push(said("Who owns lot 7?"), said("Open the Howe job"));
  await parts.following.openFromReply("/C/c.deedmap");
  expect(parts.store.messages).toMatchObject([{ text: "Open the Howe job" }]);
  await map.open("/A/a.deedmap");
  expect(parts.store.messages).toMatchObject([{ text: "Who owns lot 7?" }, { act: { open: "/C/c.deedmap" } }]);
});
