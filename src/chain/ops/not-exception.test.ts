/*
 * Runs notException on a small chain of three deeds, where two hold nearly the same clause and the
 * third holds none. The run helper fills in a valid request for a1, so each test states only what
 * differs. The tests follow a mark on and off again, one mark spread over several deeds, the match
 * against what the owner's page showed, and the refusals.
 */
import { expect, test } from "vitest";
import { sketch } from "../sketch.fixture";
import type { Fields } from "../types";
import { notException } from "./not-exception";

const words = "the lot on the corner";
/**
 * The doubled space shows that the reason is stored with its spacing evened out.
 */
const why = "it is  only a rule of law";

/** a1 and a2 hold the clause, a3 none. */
const chain = () =>
  sketch("A: 1900 Roe > Day; 1910 Day > Fry; 1920 Fry > Poe", {
    a1: { exceptions: [{ key: "a1#1", words, status: "open", none_ruled: "decider" }] },
    a2: { exceptions: [{ key: "a2#1", words: "The lot  on the corner", status: "open" }] },
  });

const run = (more: Fields, doc = chain()) => notException(doc, { event: "a1", words, why, by: "user", ...more });

test("the owner's reason marks a clause, and the mark comes off again", () => {
  const doc = chain();
  const before = JSON.stringify(doc);
  const marked = run({ key: " a1#1 " }, doc);
  expect(JSON.stringify(doc)).toBe(before);
  expect(marked.doc.events[0]!.exceptions).toEqual([
    { key: "a1#1", words, status: "open", none: "it is only a rule of law", none_by: "user" },
  ]);
  expect(marked.summary).toBe(`You marked a1's "${words}" as no exception: it is only a rule of law`);
  expect(marked.doc.revisions!.at(-1)).toMatchObject({ op: "not-exception", by: "user" });

  // Taking the mark off needs no reason, as that path returns before the reason is checked. With
  // no key, the entry is found by its exact words.
  const again = run({ again: true, why: "" }, marked.doc);
  expect(again.doc.events[0]!.exceptions).toEqual([{ key: "a1#1", words, status: "open" }]);
  expect(run({ again: true }, again.doc)).toMatchObject({ doc: again.doc, unchanged: true });
});

test("the same words are marked in several deeds at once, each deed once", () => {
  // a2 comes twice and is marked once. The a1 entry is dropped before the words are compared,
  // which is why "others" isn't refused. a3 has no such clause, so an entry is made from the
  // words, key and kind given.
  const also = [
    { event: "a2", words: "The lot  on the corner" },
    { event: "a2", words },
    { event: "a1", words: "others" },
    { event: "a3", words, key: "a3#1", kind: "reservation" },
  ];
  const { doc, summary } = run({ also });
  expect(summary).toBe(`You marked "${words}" as no exception in 3 deeds (a1, a2, a3): it is only a rule of law`);
  expect(doc.events.map((event) => event.exceptions!.map((entry) => entry.none_by))).toEqual([
    ["user"],
    ["user"],
    ["user"],
  ]);
  // Comparing as JSON text also fixes the order of the fields.
  expect(JSON.stringify(doc.events[2]!.exceptions)).toBe(
    `[{"kind":"reservation","words":"${words}","status":"open","key":"a3#1","none":"it is only a rule of law","none_by":"user"}]`,
  );
});

test("the owner's list may show fuller words than the entry holds", () => {
  const { doc } = run({ words: `excepting  ${words}`, seen: { had: true, words } });
  expect(doc.events[0]!.exceptions).toMatchObject([{ words, none_by: "user" }]);
});

// The trailing blank alone makes the reworded row fail: words are compared exactly, though the
// message evens out both. "the lot on the corn" is refused because words must match whole, not as
// the start of "corner".
test.each([
  ["by anyone else", { by: "merro" }, "Only the owner marks an exception as no exception"],
  ["without a reason", { why: "a rule" }, "Say why it is no exception"],
  ["in a deed that is gone", { event: "a9" }, 'No instrument "a9".'],
  ["in another deed that is gone", { also: [{ event: "a9", words }] }, 'No instrument "a9".'],
  ["with other words", { also: [{ event: "a2", words: `${words}s` }] }, "Only the same words are marked together"],
  ["off with others", { again: true, also: [{ event: "a2", words }] }, "Mark each as an exception again by itself."],
  ["of one word", { event: "a3", words: "barn" }, "Give the exception's words"],
  [
    "reworded since",
    { key: "a1#1", words: `${words} ` },
    `The exception you chose now reads "${words}", not "${words}"`,
  ],
  [
    "shown otherwise",
    { seen: { had: true, words: "the lot on the corn" } },
    "as this page last had it: the deed changed",
  ],
  ["seen without words", { seen: { had: true, words: " " } }, "has no words in the chain of title as this page last"],
  ["gone since", { event: "a3", seen: { had: true, words } }, `("${words}") is no longer in a3: the deed changed`],
])("no clause is marked %s", (_, more, refusal) => {
  expect(() => run(more)).toThrow(refusal);
});
