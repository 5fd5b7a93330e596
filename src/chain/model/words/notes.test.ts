/*
 * Pins down how the notes on a deed are read: which deed a ruling names, which lines are the
 * deed's own recitals, and which deeds a lot's words point back to. The cases build small records
 * by hand or from a one-line-per-lot sketch, then set registry pages on them, since keys and
 * citations are matched by book and page. Many cases come in near-miss pairs, such as page 9
 * against page 90, so loosening a pattern or a prefix test breaks one of them. The tests share no
 * changing state and can run in any order.
 */
import { describe, expect, test } from "vitest";
import { sketch } from "../../sketch.fixture";
import type { EventRecord } from "../../types";
import {
  canonical,
  isRuledOut,
  NOTE_ABOUT_TOOLS,
  ownRecitalsOf,
  pageTag,
  READ_NOTE,
  recitalLines,
  ruledOutKeyIn,
  toolNote,
} from "./notes";

/**
 * The defaults matter to the tests below: a deed without a registry page is named by its id, here
 * "e1".
 */
const deed = (more: object) => ({ id: "e1", line: "A", date: "1900", ...more }) as EventRecord;
const onPage = (page: string, number?: string) => deed({ instrument: { book: "412", page, number } });

describe("a note names the deeds it rules out", () => {
  // "Page 9" must not match "Page 90" in either direction, as a key has to end the line or be
  // followed by " (". A tag may differ in case and spacing but not in its number, and one with no
  // closing bracket names nothing.
  test.each([
    ["Book 412 Page 9 (why)", "9", "1987-4410", true],
    ["Book 412 Page 9", "9", undefined, true],
    ["Book 412 Page 9", "90", undefined, false],
    ["Book 412 Page 90 (why)", "9", undefined, false],
    ["Book 412 Page 9 [Instrument  1987-4410] (why)", "9", "1987-4410", true],
    ["Book 412 Page 9 [instrument 1987-4410] (why)", "9", "1987-4411", false],
    ["Book 412 Page 9 [instrument 1987-4410 (why)", "9", "1987-4410", false],
  ])("%s, for page %s number %s: %s", (key, page, number, ruled) => {
    // The ruling sits on the second line, indented and with trailing spaces, so this also shows
    // that each line is trimmed before its prefix is tested.
    const lot = deed({ notes: `Read by eye.\n  Meeting ruled out: ${key}  ` });
    expect(isRuledOut(lot, onPage(page, number))).toBe(ruled);
  });
});

test("a deed that shares its page is named with its tag, unless the other record is a copy of it", () => {
  const doc = sketch("A: 1900 Roe > Day\nB: 1900 Fry > Poe\nC: 1900 Roe > Day");
  for (const event of doc.events) event.instrument = { book: "7", page: "3" };
  const [a1, , c1] = doc.events;
  // B's deed on the same page has other parties, so a tag is needed; with no instrument number,
  // the grantee serves.
  expect(ruledOutKeyIn(doc, a1!)).toBe("Book 7 Page 3 [to Day]");
  // With B gone, the one page mate left is C's copy of the same deed, which calls for no tag.
  expect(ruledOutKeyIn({ ...doc, events: [a1!, c1!] }, a1!)).toBe("Book 7 Page 3");
  expect(ruledOutKeyIn(doc, deed({}))).toBe("e1");
  // The number is empty once its brackets are stripped, so the tag falls back to the grantee,
  // cleaned the same way.
  expect(pageTag(deed({ instrument: { number: " [] " }, grantee: "[Roe]  & Day" }))).toBe("to Roe & Day");
});

test("the tools' lines are told from the deed's recitals", () => {
  const notes = [
    "Meeting parked: Book 1 Page 2 (open: recited)",
    "ref 12/30: the recital stands there",
    "Read from the scanned images. Source of Roe's title recited. Recital per the decider.",
    "Recites the court's ruling. Recites the ruling of the board. A recital in the title-gaps list.",
  ];
  // The first two lines go by their markers although they hold recital words. The others are split
  // into sentences: the decider, the board's ruling and the gaps list are the tools' words, while
  // a court's ruling may stand in a recital.
  expect(recitalLines(notes.join("\n"))).toEqual(["Source of Roe's title recited.", "Recites the court's ruling."]);
  expect(NOTE_ABOUT_TOOLS("a helpers’ board")).toBe(true);
  expect(["Not an abutter: x", "out of  scope : x", "No currents"].every(toolNote)).toBe(true);
  // A marker needs its colon, its whole word and the start of the line.
  expect(["Not found", "reference: x", "The deed: not found: x"].some(toolNote)).toBe(false);
});

test("a reader's note says that the deed was read", () => {
  const notes = ["Read by cron-12", "transcribed by the handwriting-reader", "read in full from the registry's scan"];
  // Filtering for the notes that fail makes a broken pattern show which note it missed.
  expect(notes.filter((note) => !READ_NOTE.test(note))).toEqual([]);
  expect(READ_NOTE.test("to be read by eyewitnesses")).toBe(false);
});

test("canonical records write their whole-number keys first and keep every key as data", () => {
  const value = JSON.parse('{"b":1,"10":[{"d":1,"c":2}],"B":3,"9":4,"__proto__":{"z":5}}');
  // Sorting as text puts "10" before "9", but objects list whole-number keys first in rising
  // order. "B", "__proto__" and "b" then follow by character code.
  expect(JSON.stringify(canonical(value))).toBe('{"9":4,"10":[{"c":2,"d":1}],"B":3,"__proto__":{"z":5},"b":1}');
});

describe("a lot's own deeds recite where its land came from", () => {
  const recited = (description: string, more: object = {}) => {
    const doc = sketch("A: 1900 Roe > Day\nB: 1910 Day > Fry", { b1: { description }, ...more });
    doc.events[0]!.instrument = { book: "214", page: "37" };
    return ownRecitalsOf(doc, "B", "a1");
  };

  // The fourth case cites the page as a neighbour's bound, before the "being the same" words, so
  // it is no recital; the fifth has 2140, which merely begins with 214.
  test.each([
    ["being the same premises recorded at Bk. 214, p. 37", 1],
    ["Being part of the land in Volume 214 at page 37.", 1],
    ["Meaning and intending the land of 214/37", 1],
    ["A lot. Bounded by land in Book 214 Page 37; being the same as ever", 0],
    ["being the same premises recorded in Book 2140 Page 37", 0],
  ])("%s", (description, count) => expect(recited(description)).toHaveLength(count));

  test("also by a recorded recital, with other zeros before the numbers", () => {
    const doc = sketch("A: 1900 Roe > Day\nB: 1910 Day > Fry");
    doc.events[0]!.instrument = { book: "0214", page: "037" };
    doc.recitals = [
      { event: "b1", key: "214/37", page: 2, quote: "x".repeat(300) },
      { event: "a1", key: "214/37", page: 1, quote: "not this lot's" },
    ];
    // A's own recital is left out, and the 300-character quote is cut to 260.
    expect(ownRecitalsOf(doc, "B", "a1")).toEqual([
      { event: "b1", where: "recital record, page 2", quote: "x".repeat(260) },
    ]);
  });
});
