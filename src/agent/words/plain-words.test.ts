import { expect, test } from "vitest";
import { RULES } from "./plain-rows";
import { CorvanePlainWords } from "./plain-words";

const { plain, plainly } = CorvanePlainWords;

test.each([
  ["The swarm finished.", "My team finished."],
  ["Ask the swarm of bees", "Ask the swarm of bees"],
  ["I read a system prompt.", "I read my guide."],
  ["Check the helper queue.", "Check my helpers' list."],
  ["Then the hook refused it", "Then the safety check refused it"],
  ["the hook of the shore", "the hook of the shore"],
  ["the Cron family on Cron Avenue", "the Cron family on Cron Avenue"],
  ["the cron jobs ran", "the helper runs ran"],
  ["Cron jobs ran.", "Helper runs ran."],
  ["The grid was rebased.", "The grid was rebased."],
  ["rebased to grid north", "rebased to grid north"],
  ["We rebased both lines.", "We moved both lines."],
  ["the rebase of lot 4, three rebases", "the move of lot 4, three moves"],
  ["I ran it in the terminal.", "I ran it on my side."],
  ["SH12-40 is done, SH5-9-1 too", "Map 12 Lot 40 is done, Map 5 Lot 9-1 too"],
  ["data skill, the skill of drafting", "data guide, the skill of drafting"],
  [
    "see https://x.example/tmp/a.chain, or town.gov/tools/chain.js",
    "see https://x.example/tmp/a.chain, or town.gov/tools/chain.js",
  ],
  ["I ran `python3 /opt/tools/read_page.py --page 3 deed.pdf` twice", "I ran my tools twice"],
  ["`corvane-chain join L1 L2` worked; `keep this`", "joining the lots worked; `keep this`"],
  ["It is in /data/jobs/howe.deedmap.", "It is in the project's map."],
  ["Saved under outbox/a/plan.pdf: look", "Saved under a file: look"],
  ["I made it at /outbox/deedmaps/elm/elm.deedmap for you.", "I made it at the project's map for you."],
])("%s", (written, read) => {
  expect(plain(written)).toBe(read);
});

test("a note to the agent alone goes to the end of its paragraph; what the page acts on stays", () => {
  const action = 'CORVANE: {"action": "map.open"}';
  const note = 'Done. "For you only, never to quote or name to the user: look\nat /tmp/x';
  const { text, leaks } = plainly(`${note}\n${action}\n\nLot 4 is next.`);
  expect(text).toBe(`Done.\n${action}\n\nLot 4 is next.`);
  expect(leaks).toHaveLength(2);
});

test("what was said plainly stays as it is", () => {
  for (const [, words] of RULES) expect(plain(words)).toBe(words);
});

test("a long unbroken run is left whole, and a million hostile letters are read", () => {
  const run = `${"x".repeat(400)}/tmp/a`;
  expect(plain(run)).toBe(run);
  // Beginning again from each letter takes hours, which no test waits for.
  expect(plain("a/b-c.d/ merro-x -o v ".repeat(45_000))).toBeTypeOf("string");
});
