import { expect, test } from "vitest";
import { sketch } from "../../sketch.fixture";
import type { ChainDoc, ExplanationRecord, Fields, SearchRecord } from "../../types";
import { nowYear, RECORDS_FROM_SOURCE, searchFieldsProblem } from "./search-fields";
import {
  explanationCloses,
  familyWords,
  lotSearchFrom,
  nameSearchedIs,
  quotedParts,
  recitalProblem,
  searchBackDone,
  searchCloses,
  searchDone,
  searchForwardDone,
  searchProblem,
} from "./searches";

const now = nowYear();

/** A search for Ann Roe that closes, whichever way it looks. */
function search(direction: string, more: Fields = {}): SearchRecord {
  const span = { first: 1790, last: now, records_from: 1790, records_from_source: "user", found: 0 };
  return { about: "a1", direction, index: "both", names: ["ROE, ANN"], registry: "Dover Registry", ...span, ...more };
}

test.each([
  [{ not_run: "the index was offline", tool_fault: "x" }, "A search is either not run or one"],
  [{ not_run: "the index was offline", direction: "back" }, "Only a forward search is recorded as not run."],
  [{ names: [" "] }, "It names who was searched for."],
  [{ first: 1599 }, "Its years are a span"],
  [{ last: now + 2 }, "Its years are a span"],
  [{ first: 1900, last: 1899 }, "Its years are a span"],
  [{ found: 1.5 }, "It says how many it found"],
  [{ last: String(now + 1) }, ""],
])("a search with %o", (more, problem) => {
  expect(searchFieldsProblem(search("forward", more)).slice(0, problem.length || 99)).toBe(problem);
});

test("a search is about a deed, or about a lot", () => {
  const doc = sketch("A: 1900 Roe > Day");
  expect(searchProblem(search("back"), doc)).toBe("");
  expect(searchProblem(search("lot"), doc)).toBe('No line "a1" in the chain.');
  expect(searchProblem(search("lot", { about: "A" }), doc)).toBe("");
});

test("the year records begin is the owner's word, or the program's data's", () => {
  const sources = ["user", "user: set once", "localization: Dover", "user:", "User", "users"];
  expect(sources.filter((source) => RECORDS_FROM_SOURCE.test(source))).toEqual(sources.slice(0, 3));
});

const roe = { deedYear: 1850, names: ["Ann Roe"] };

test.each([
  ["back", {}, roe, ""],
  ["back", { found: 2, refs: ["1/2", " "] }, roe, "It found 2 earlier (1/2): file each, then search back"],
  ["back", { names: ["Day"] }, roe, "It searched for Day, not the deed's grantor, Ann Roe."],
  ["back", { last: 1849 }, roe, "It covered 1790-1849, short of the deed's own year, 1850."],
  ["back", { records_from: "" }, roe, "The registry's setup doesn't give the year its records begin"],
  ["back", { records_from_source: "me" }, roe, "Its records_from (1790) wasn't taken from the registry's setup"],
  ["back", { records_from: 1851 }, roe, "The registry's records can't begin in 1851, after the deed's own year, 1850:"],
  ["back", { first: 1791 }, roe, "It reached back to 1791 only, and the registry's records begin in 1790"],
  ["back", { tool_fault: " timed out " }, roe, "Corvane's own tool failed on it (timed out): that isn't"],
  ["forward", { found: 1, refs: ["9/8"] }, roe, ""],
  ["forward", { found: 1 }, roe, "It found 1 later: name each one's book and page"],
  ["forward", { first: 1851 }, 1850, "It began in 1851, after the deed's own year, 1850."],
  ["forward", { last: now - 2 }, roe, `It reached ${now - 2} only, not today.`],
  ["forward", { not_run: "not available" }, roe, "A forward search not run says why, in a few words"],
  ["forward", { not_run: "it was not there" }, roe, "A forward search not run says what stopped it, by name"],
  ["forward", { not_run: "Dover was closed" }, roe, ""],
  ["break", { found: 1 }, roe, "It found 1: file what it found."],
  [
    "break",
    { first: 1841 },
    { ...roe, from: 1840 },
    "It began in 1841, after the gap begins, 1840 (the deed before it).",
  ],
  ["break", { first: 1841 }, roe, ""],
  ["lot", { names: ["Day"], first: 1841 }, { from: 1840 }, "It began in 1841; the lot's deed may be as old as 1840"],
])("a search %s with %o", (direction, more, context, why) => {
  expect(searchCloses(search(direction, more), context).slice(0, why.length || 99)).toBe(why);
});

test("what one search closed, only a later find opens again", () => {
  const closing = search("back");
  const narrow = search("back", { first: 1840 });
  const finding = search("back", { found: 2 });
  const doneBy = (...searches: SearchRecord[]) => searchDone({ searches } as unknown as ChainDoc, "a1", "back", roe);
  expect(doneBy(closing, narrow)).toEqual({ done: true, why: "", record: closing });
  expect(doneBy(closing, finding, narrow)).toMatchObject({ done: false, record: finding });
  expect(doneBy(finding, closing).done).toBe(true);
  expect(doneBy(closing, narrow, search("back", { about: "a2", found: 1 })).done).toBe(true);
  expect(doneBy()).toMatchObject({ done: false, record: null });
});

test("everybody who sold is searched for, in one search or one by one", () => {
  const doc = sketch("A: 1850 Ben Day and Cal Fry > Roe");
  const doneBy = (...searches: Fields[]) => {
    doc.searches = searches.map((more) => search("back", more));
    return searchBackDone(doc, doc.events[0]!);
  };
  const [day, fry] = [{ names: ["Ben Day"] }, { names: ["Cal Fry"] }];
  expect(doneBy(fry).why).toBe("It searched for Cal Fry, not the deed's grantor, Ben Day.");
  expect(doneBy({ names: ["Ben Day", "Cal Fry"] }).done).toBe(true);
  expect(doneBy(day, fry).done).toBe(true);
  expect(doneBy(day, { ...day, found: 1 }, fry).done).toBe(false);
  const either = { deedYear: 1850, names: ["Ann Roe", "Cal Poe"] };
  expect(searchCloses(search("break"), either)).toBe("");
});

test.each([
  [1999, true],
  [1998, false],
])("a search to %i and one from 2000 close together: %s", (last, done) => {
  const doc = sketch("A: 1988 Roe > Ben Day and Cal Fry");
  const earlier = (...names: string[]) => names.map((name) => search("forward", { names: [name], first: 1988, last }));
  const later = (...names: string[]) => names.map((name) => search("forward", { names: [name], first: 2000 }));
  const doneBy = (...searches: SearchRecord[]) => {
    doc.searches = searches;
    return searchForwardDone(doc, doc.events[0]!).done;
  };
  expect(doneBy(...earlier("Ben Day", "Cal Fry"), ...later("DAY BEN", "Fry, Cal"))).toBe(done);
  expect(doneBy(...later("Ben Day", "Cal Fry"), ...earlier("Ben Day", "Cal Fry"))).toBe(done);
  expect(doneBy(...earlier("Ben Day"), ...later("Cal Fry"))).toBe(false);
});

test.each([
  ["back", "Eve Poe, executrix of the will of Ann Roe", { names: ["Eve Poe"] }, false],
  ["back", "Eve Poe, executrix of the will of Ann Roe", {}, true],
  ["back", "Ann Roe and Cal Roe", {}, false],
  ["back", "Ann Roe and Cal Roe", { names: ["Roe"] }, true],
  ["back", "Cal Roe", {}, false],
  ["back", "Ann B. Roe", { index: "grantee" }, true],
  ["back", "Ann Roe", { index: "grantor" }, false],
  ["forward", "Ann Roe", { index: "grantor" }, true],
  ["forward", "Ann Roe", { index: "grantee" }, false],
  ["forward", "Ann Roe", { index: "other" }, true],
])("a search %s for %s, made with %o, closes: %s", (direction, names, more, closes) => {
  expect(searchCloses(search(direction, more), { deedYear: 1850, names: [names] }) === "").toBe(closes);
});

test("a back search may lack nothing but the year the records begin", () => {
  const doc = sketch("A: 1850 Ann Roe > Day");
  const askedFor = (more: Fields) => {
    doc.searches = [search("back", { records_from: null, ...more })];
    return searchBackDone(doc, doc.events[0]!).need;
  };
  expect(askedFor({})).toBe("the year this registry's records begin");
  expect(askedFor({ names: ["Day"] })).toBe("");
});

test.each([
  ["Ann B. Roe, Jr.", ["roe"]],
  ["ROE, ANN", ["roe"]],
  ["ROE ANN B", ["roe", "ann"]],
  ["ANN ROE 2D", ["ann", "roe"]],
  ["Ann Roe as Trustee of the Day Trust", ["roe"]],
  ["Heirs of Ann Roe et al", ["roe"]],
  ["The Dover Savings Bank", ["dover"]],
  ["The Trust Company", []],
  ["Ben Day and Cal Fry", ["day", "fry"]],
  ["FRY, CAL; DAY, BEN", ["fry", "day"]],
  ["John Day of Dover and wife Mary", ["day"]],
  ["Ben, Cal and Dora Day, trustees of the Howe and Poe Trust", ["day"]],
  ["Mary Fry, formerly Mary Day", ["fry", "day"]],
  ["Ben Day and Dover Oil and Gas Company", ["day", "dover"]],
  ["Ben Day, the Dover Oil Company and the heirs of Cal Fry", ["day", "dover", "fry"]],
  ["Ben Day of Dover in the County of Strafford and State of New Hampshire", ["day"]],
  ["Ben Day and Cal Fry as joint tenants and not as tenants in common", ["day", "fry"]],
  ["Ann Fry, joined by Ben Day d/b/a Elm Lumber Company", ["fry", "day"]],
  ["Ben Day, M.D., formerly of Dover", ["day"]],
  ["Ben Day, Assignee in bankruptcy of Cal Fry", ["day"]],
  ["Ben Fry, Trustee under the will of Ann Day", ["fry"]],
  ["Ann Fry, individually and as executrix of the will of Ben Day", ["fry", "day"]],
  ["First Baptist Church of Dover", ["church"]],
  ["Day & Fry, Inc.", ["day"]],
  ["Ben Day (Seller)", ["day"]],
  ["The President, Directors and Company of the Granite Bank", ["granite"]],
])("an index search for %s names %o", (party, words) => {
  expect(familyWords(party)).toEqual(words);
});

test.each([
  ["Dover", "The Dover Savings Bank", true],
  ["Roe", "Ann Roe", true],
  ["Ann", "Ann Roe", false],
  ["ROE", "ROE ANN", false],
  ["Ann Roe", "ROE ANN", true],
  ["Dover Lumber", "The Dover Savings Bank", false],
  ["DAY FAMILY TRUST", "DAY FAM TR", true],
  ["FNMA", "Federal National Mortgage Association", true],
  ["Ben Day", "Ben Day and Mary, his wife", true],
  ["Howe, Poe & Day, Inc.", "Howe, Poe & Day, Inc.", true],
])("a search for %s is one for %s: %s", (searched, party, isOne) => {
  expect(nameSearchedIs(searched, party)).toBe(isOne);
});

test("quoted parts are found in every kind of marks, and apostrophes are none", () => {
  expect(
    quotedParts(`Roe's deed says 'the widow's lot' and “to Ann's oak”, «au chêne» and \\"a stake\\"; the Days' lot`),
  ).toEqual(["to Ann's oak", "au chêne", "a stake", "the widow's lot"]);
});

test("a lot's own deed may be as old as the land it is part of", () => {
  const doc = sketch(
    "A: 1840 Roe > Day; 1860 Day > Fry\nB from A:\nC: 1790 Poe > Roe\nD:\nE from F:\nF from E: 1900 Roe > Day",
  );
  expect(["A", "B", "D", "E"].map((line) => lotSearchFrom(doc, line))).toEqual([1840, 1840, 1790, 1900]);
  expect(lotSearchFrom(sketch("A:"), "A")).toBeNull();
});

test("recitals and explanations rest on records", () => {
  const doc = sketch("A: 1900 Roe > Day");
  const recital = { event: "a1", key: "12/7", page: "1", quote: "being the same" };
  expect(recitalProblem(recital, doc)).toBe("");
  expect(recitalProblem({ ...recital, page: 0 }, doc)).toBe("It says the page of the deed its words are on.");

  const explained = (cause: string, record?: string) =>
    explanationCloses({ about: "a1", cause, record, note: "his estate sold" } as ExplanationRecord, doc);
  expect([explained("name_variant"), explained("release", "a1"), explained("release", "docket 7")]).toEqual([
    "",
    "",
    "",
  ]);
  expect(explained("release")).toMatch(/^It names the record that shows it/);
  expect(explained("release", "the deed before it")).toMatch(/^Its record is a book and page/);
});

test("a reason closes the break that it was given for, and none that a deed filed since has made", () => {
  const reason = {
    about: "a3",
    cause: "court_order",
    record: "Docket 7",
    note: "the court gave it him",
    at: "2025-02-01T00:00:00.000Z",
  };
  const closes = (filed_at: string, record = reason.record) => {
    const doc = sketch("A: 1900 Roe > Day; 1920 Day > Poe; 1930 Fry > Oak", { a2: { filed_at } });
    return explanationCloses({ ...reason, record } as ExplanationRecord, doc) === "";
  };
  expect([closes("2025-01-01T00:00:00.000Z"), closes("2025-03-01T00:00:00.000Z")]).toEqual([true, false]);
  expect(closes("2025-03-01T00:00:00.000Z", "a2")).toBe(true);
});
