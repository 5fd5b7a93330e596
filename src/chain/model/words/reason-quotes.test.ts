/*
 * Checks that a reason for a ruling is accepted when its quotes stand in the deeds' words, and
 * that a refusal names the right cause. The host is replaced by a made-up machine whose gap tool
 * answers from the shared `agent` object, so each test sets what the tool finds before it asks.
 * The same object records which deeds were asked for and which files were loaded. It is reset
 * before each test, as leftover findings would change the next answer.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { sketch } from "../../sketch.fixture";
import type { Fields } from "../../types";
import { skillGaps } from "./gap-tool";
import { envTextDirs, whyNamesDeedWords } from "./reason-quotes";

/** The agent's machine, made up: what its gap tool finds, and from where it is loaded. */
const agent = vi.hoisted(() => ({
  texts: [] as string[],
  unnamed: [] as Fields[],
  unsealed: [] as Fields[],
  asked: [] as unknown[],
  loaded: [] as string[],
}));

vi.mock("../../host", () => ({
  ownFolder: () => "/chain",
  host: () => ({
    fs: { existsSync: () => true },
    path: { join: (...parts: string[]) => parts.join("/"), delimiter: ":" },
    env: { CORVANE_TEXT_DIRS: "/a::/b", HOME: "/elsewhere" },
    // The path is recorded before the throw, so the failed load counts too. The first folder
    // always fails, which makes every test go through the fallback to the second.
    load: (file: string) => {
      agent.loaded.push(file);
      if (file.startsWith("/chain/")) throw new Error("broken");
      return {
        ownRecitals: () => [],
        ownWords: (_file: unknown, _doc: unknown, ids: string[], options: Record<string, Fields[]>) => {
          agent.asked = ids;
          // The caller passes these arrays in empty and reads them after the call, so the findings
          // are pushed into them and not returned.
          options.unnamed!.push(...agent.unnamed);
          options.unsealed!.push(...agent.unsealed);
          return agent.texts;
        },
        // Both plain texts and the entries of `unnamed` and `unsealed` are searched through this,
        // so it takes strings and records alike.
        quoteInTexts: (texts: (string | { text: string })[], quote: string) =>
          texts.some((text) => (typeof text === "string" ? text : text.text).includes(quote)),
      };
    },
  }),
}));
vi.mock("../research/searches", () => ({
  quotedParts: (text: string) => [...text.matchAll(/"([^"]+)"/g)].map((match) => match[1]),
}));

/**
 * Four words, because quotes of fewer than three are ignored and would never reach the tool.
 */
const text = "land of Mary Roe";
const ask = (why: unknown) => {
  const doc = sketch("A: 1900 Roe > Day; 1905 Day > Poe\nB: 1910 Day > Fry\nC: 1920 Fry > Poe");
  return whyNamesDeedWords(why, doc, "B", "a1");
};

beforeEach(() => Object.assign(agent, { texts: [], unnamed: [], unsealed: [], loaded: [] }));

test("a reason's quotes are looked for in the deeds of both lots", () => {
  agent.texts = [`bounded by ${text}`];
  // "of it" stands in no deed, yet passes: at two words it is too short to be checked.
  expect(ask(`it says "${text}" and "of it"`)).toBeNull();
  // b1 is lot B's, a1 is the held deed and a2 shares its line; C's deed is left out.
  expect(agent.asked).toEqual(["a1", "a2", "b1"]);
  expect(ask('it says "quite another thing"')).toMatch(
    /^"quite another thing" isn't in the words of lot B's deeds, of a1/,
  );
  expect(ask(["it"])).toBe("the reason must be words (a string), not a list.");
});

describe("words that nobody vouches for are no reason, though they stand in the notes", () => {
  // The order of causes is tested too. Missing saves win over an unrecorded user, page text wins
  // over a changed filing, and "changed" wins over "dropped" though listed second. An unknown code
  // falls back to the card message, and an entry with no code to the unnamed writer.
  test.each<[string, Fields[], Fields[]]>([
    ["Corvane never saved that line for the user", [{ why: "user-unrecorded" }], []],
    ["the user saved is missing on this server", [{ why: "user-unrecorded" }, { why: "user-saves-missing" }], []],
    ["is only in the page text beside a deed a helper filed", [{ why: "changed" }], [{ where: "a1 page 1" }]],
    ["is only in a quote marked on a deed a helper filed", [], [{ where: "a1 annotation n1" }]],
    ["that helper's filing was changed after it was filed", [{ why: "dropped" }, { why: "changed" }], []],
    ["no record of that helper's filing writing it", [{ why: "under-way" }], []],
    ["the card that helper filed never had it", [{ why: "some-new-code" }], []],
    ["whose writer the chain can't name", [{}], []],
  ])("%s", (words, unnamed, unsealed) => {
    // Each entry gets the quoted text, while the tool's own texts stay empty, so the quote is
    // found among the doubtful lines alone.
    agent.unnamed = unnamed.map((entry) => ({ ...entry, text }));
    agent.unsealed = unsealed.map((entry) => ({ ...entry, text }));
    expect(ask(`it says "${text}"`)).toContain(words);
  });
});

test("the tool is loaded from its two places alone, and one that fails is passed over", () => {
  expect(skillGaps()).not.toBeNull();
  expect(agent.loaded).toHaveLength(2);
  // The environment's HOME is "/elsewhere", but the second folder comes from the account's own
  // home.
  expect(agent.loaded[1]).not.toContain("/elsewhere");
  // "/a::/b" has an empty part in the middle, which is dropped.
  expect(envTextDirs()).toEqual(["/a", "/b"]);
});
