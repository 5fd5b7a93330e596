import { expect, test } from "vitest";
import { MARKS, markAt } from "./marks";
import { inShortForm, PARTY_WORDS } from "./party-words";
import { wordsOf } from "./words";

test("each phrase of the marks is found where a party has it, and says what its row does", () => {
  const hidden = MARKS.flatMap(([mark, row]) =>
    row.split(/(?<! ), /).filter((phrase) => {
      const keys = wordsOf(phrase).map(({ key }) => key);
      const found = markAt(keys, 0);
      return found?.mark !== mark || found.length !== keys.length;
    }),
  );
  expect(hidden).toEqual([]);
});

test("each word for what a party is has its short form", () => {
  const longer = PARTY_WORDS.flatMap(([row]) => row.split(", ").map((words) => words.split("=")));
  const hidden = longer.flatMap(([short, ...others]) =>
    others.filter((word) => inShortForm(`elm ${word}`) !== `elm ${short}`),
  );
  expect(hidden).toEqual([]);
});
