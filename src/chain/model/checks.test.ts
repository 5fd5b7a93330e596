/*
 * Builds small sketched chains and compares the issues that come back with the expected texts, in
 * order. The table lays a few fields over a single deed and lists what is then reported of it,
 * with an empty list for a deed that must pass in silence. The tests after it look at an issue's
 * level, at the order of findings within a deed, and at records beside the instruments, such as
 * listings and joined names.
 */
import { expect, test } from "vitest";
import { sketch } from "../sketch.fixture";
import type { ChainDoc, Fields } from "../types";
import { build } from "./graph";

/**
 * Drops the level, so an error and a warning look alike in what this returns; the test of levels
 * reads the issues itself.
 */
const warningsOf = (doc: ChainDoc) => build(doc).issues.map(({ ref, message }) => `${ref}: ${message}`);

/**
 * Kept whole because the case of a book without a page derives its own text from it, by replacing
 * "book and page" with "page".
 */
const NO_PAGE =
  'No book and page (or docket / instrument number). Use status "missing" for a deed known only from a recital.';
/**
 * A week ahead is more than the gap between UTC and any local calendar, so this date is still to
 * come wherever the test runs.
 */
const next = new Date(Date.now() + 7 * 86_400_000).toISOString().slice(0, 10);
const today = new Date().toISOString().slice(0, 10);
/**
 * Names go by position, so two shares already belong to "Bea" and "bea": a pair that counts as one
 * holder only if case is ignored. There are three names, and a fourth share would get an undefined
 * one.
 */
const shares = (...held: string[]) => ({
  shares: held.map((share, at) => ({ name: ["Bea", "bea", "Ann"][at], share })),
});

// A row is a title, the fields laid over a1, and its messages in order. A date of lower precision
// counts as its whole period: recorded in "1951" can still follow a signing on 1951-12-31, but
// "1951-06" ends before 1951-07-01. Old Style 1699/1700-02-10 gains ten days and 1700-04-02
// eleven, since 29 February 1700 exists only in the Julian calendar. Shares of 1/2 and 2/3 make
// 7/6 and are ignored as a whole, so the repeated holder isn't reported as well.
test.each<[string, Fields, string[]]>([
  [
    "an unknown kind and status",
    { kind: "lease", status: "?" },
    [
      'Unknown kind "lease" (known: origin, deed, probate, will, foreclosure, tax, court, merger, plan, other).',
      'Unknown status "?" (known: unreviewed, verified, missing, questioned).',
    ],
  ],
  ["a deed to nobody", { grantee: "" }, ["No grantor or grantee."]],
  ["a plan by nobody", { kind: "plan", grantee: "", grantor: "" }, []],
  ["no book and page", { instrument: {} }, [NO_PAGE]],
  ["a book without a page", { instrument: { book: "7" } }, [NO_PAGE.replace("book and page", "page")]],
  ["only a docket", { instrument: { docket: "7" } }, []],
  ["a deed known from a recital", { instrument: null, status: "missing" }, []],
  [
    "recorded before it was signed",
    { instrument: { number: 1, recorded: "1951-06", signed: "1951-07-01" } },
    ["Recorded (1951-06) before it was signed (1951-07-01)."],
  ],
  ["recorded in the year it was signed", { instrument: { number: 1, recorded: "1951", signed: "1951-12-31" } }, []],
  ["a date to come", { date: next }, [`Dated in the future (${next}).`]],
  ["today's date", { date: today, instrument: { number: 1, recorded: today } }, []],
  ["an Old Style date", { date: "1700-02-20", old_style: { date: "1699/1700-02-10" } }, []],
  [
    "an Old Style date not converted",
    { date: "1700-02-10", old_style: { date: "1699/1700-02-10", signed: "1700-04-02", recorded: "?" } },
    [
      "The Old Style date 1699/1700-02-10 is 1700-02-20 in the New Style, not 1700-02-10.",
      "The Old Style signed 1700-04-02 has no New Style signed beside it (1700-04-13).",
      `The Old Style recorded "?" can't be read (write it like 1699/1700-02-10).`,
    ],
  ],
  [
    "an Old Style date after the change of calendar",
    { date: "1752-09-14", old_style: { date: "1752-09-03" } },
    ["The Old Style date 1752-09-03 is after September 1752, when Britain and its colonies changed to the New Style."],
  ],
  [
    "shares short of the whole, one holder twice",
    shares("1/2", "1/4"),
    [
      "Its shares add up to 3/4, not the whole: list everyone who holds a share after this deed (its grantor too, if they keep one).",
      "Its shares name bea more than once: give each holder one share (add theirs together), or the lanes show them twice.",
    ],
  ],
  [
    "shares of more than the whole",
    shares("1/2", "2/3"),
    [
      '"shares" should list each grantee and their share, [{ "name": "...", "share": "1/2" }], together no more than the whole; they are ignored.',
    ],
  ],
  ["one holder of all", shares("all"), ['One share is the whole: list two or more holders, or leave "shares" out.']],
  [
    "an order in words",
    { order: "2" },
    ['"order" should be a whole number from 1 (its same-day order); it is ignored.'],
  ],
  ["an interest by name", { interest: "Bea" }, []],
  [
    "an interest of nobody",
    { interest: { share: "1/2" } },
    ['"interest" should name the holder whose share this deed conveys ({ "holder": "..." }); it is ignored.'],
  ],
  [
    "an interest too vague",
    { interest: { holder: "Bea", share: "most" } },
    [`The interest's share "most" can't be read (write it like 1/2).`],
  ],
  [
    "documents without a path or a digest",
    { documents: [{ path: "a.pdf" }, { sha256: "ab" }] },
    ["Document a.pdf has no sha256 (attach it with the tool to fill it in).", 'Document 2 has no "path".'],
  ],
])("an instrument with %s", (_, fields, messages) => {
  // The fields replace those that the sketch gives a1, so what a row leaves out keeps the sketch's
  // own value.
  const found = warningsOf(sketch("A: 1950 Roe > Day", { a1: fields }));
  // Compares the complete list, so an additional message or another order fails the row too.
  expect(found).toEqual(messages.map((message) => `event a1: ${message}`));
});

test("a document without a path makes the chain unsound, one without a digest doesn't", () => {
  // Takes unknown because the last case passes an object where a list belongs.
  const levels = (documents: unknown) =>
    build(sketch("A: 1950 Roe > Day", { a1: { documents } })).issues.map(({ level }) => level);
  // An entry with neither path nor digest gives one error and no warning beside it. An object in
  // place of the list is a single error as well.
  expect([levels([{ path: "a.pdf" }]), levels([{}]), levels({})]).toEqual([["warning"], ["error"], ["error"]]);
});

test("a finding's fields of a newer version are named, after what is wrong in any finding", () => {
  // The first exception is sound but has two unknown fields; the second has no words, which is
  // wrong in itself.
  const exceptions = [{ words: "except the barn lot", foo: 1, bar: 2 }, { words: "" }];
  const found = warningsOf(sketch("A: 1950 Roe > Day", { a1: { exceptions } }));
  // Exception 2 comes first although it stands second in the list: problems are reported before
  // unknown fields, across the deed's exceptions. The two unknown names then share one message.
  expect(found[0]).toMatch(/^event a1 exception 2: /);
  expect(found[1]).toBe(
    `event a1 exception 1: "foo", "bar" are fields this version of Corvane doesn't know: kept as written.`,
  );
});

test("listings, name annotations and joined names that lead nowhere are passed over with a warning", () => {
  // n1 has a valid role and one id that leads nowhere; n2 has a good id and no role. Each thus
  // sets off a different one of the two name checks.
  const annotations = [
    { id: "n1", page: 1, quote: "to Day", target: { kind: "name", ids: ["a1", "z9"], role: "grantee" } },
    { id: "n2", page: 1, quote: "to Day", target: { kind: "name", ids: ["a1"] } },
  ];
  // The first listing's padded " A " must still find lot A, so its doubt is the bare year. The
  // second has an unknown lot and a bare year, yet gets one message, for the lot. The third is no
  // record at all. Of the joined names, one has too few members and the other a member that isn't
  // in the chain.
  const doc = {
    ...sketch("A: 1950 Roe > Day", { a1: { documents: [{ path: "a.pdf", sha256: "ab", annotations }] } }),
    current_listings: [{ line: " A ", read: "2025" }, { id: "c2", line: "Z", read: "2025" }, []],
    lot_names: [
      { members: ["A"], name: "Farm" },
      { members: ["A", "Z"], name: "Farm" },
    ],
  };
  // The cast lets in records that break the declared types. The filter leaves out messages
  // containing "target.role must", which are not the ones this test is about. A listing with an id
  // is named by it, the others by their place counted from 1.
  expect(warningsOf(doc as unknown as ChainDoc).filter((warning) => !warning.includes("target.role must"))).toEqual([
    `current listing 1: The day it was read ("2025") isn't a whole date (YYYY-MM-DD); it shows nothing of today.`,
    `current listing c2: It names the lot "Z", which isn't in the chain; it is ignored.`,
    'current listing 3: A current listing should be { "line", "event", "kind", "source", "read", ... }; it is ignored.',
    'event a1 document 1 annotation n1: Names the grantee of "z9", which is not an instrument in this chain.',
    "event a1 document 1 annotation n2: A name needs target.role grantor or grantee.",
    "lot_names 1: A joined lot's name needs two or more members and a name; it is ignored.",
    `lot_names 2: Names line "Z", which the chain doesn't have; it is ignored.`,
  ]);
});
