/*
 * Holds the date functions to worked examples: reading a date into its key, turning keys back into
 * days, the span of a month, and Old Style dates with their New Style equivalents. The last test
 * covers the text that people are shown.
 */
import { expect, test } from "vitest";
import { dateSpan, dateText, keyToDate, parseDate, parseOldStyle, usDate } from "./dates";

test("a date's key is the year and the part of it gone by", () => {
  // January to May have 151 days and two days of June have gone by, which makes 153 of 365. The
  // text is kept without its spaces.
  expect(parseDate(" 1951-06-03 ")).toEqual({ y: 1951, m: 6, d: 3, key: 1951 + 153 / 365, text: "1951-06-03" });
  expect(parseDate(1951)).toMatchObject({ key: 1951, m: null, text: "1951" });
  const unread = ["1951-6-3", "1951-13", "1951-00", "1951-06-31", "1900-02-29", "51", "", null];
  expect(unread.filter((text) => parseDate(text))).toEqual([]);
});

test("every day's key reads back as that day", () => {
  // Leap years and common years, with centuries of both sorts: 1600 and 2000 have a 29 February,
  // 1900 has none.
  for (const year of [1600, 1752, 1899, 1900, 2000, 2024]) {
    for (let at = Date.UTC(year, 0, 1); at < Date.UTC(year + 1, 0, 1); at += 86_400_000) {
      const day = new Date(at).toISOString().slice(0, 10);
      const key = parseDate(day)!.key;
      if (keyToDate(key) !== day || keyToDate(key, "month") !== day.slice(0, 7)) expect(keyToDate(key)).toBe(day);
    }
  }
  expect(keyToDate(1951.5, "year")).toBe("1951");
});

test("a month spans its days", () => {
  // The span ends at the first moment of 29 February, not at the end of that day.
  expect(dateSpan("2000-02")).toEqual([Date.UTC(2000, 1, 1), Date.UTC(2000, 1, 29)]);
});

// Before 25 March the written year is one behind, so 1699-02-29 falls in 1700, a Julian leap year,
// and is valid. 1700-02-29 falls in 1701 and is not.
test.each([
  ["1699/1700-02-10", "1699/1700-02-10", "1700-02-20"],
  ["1699/00-02-10", "1699/1700-02-10", "1700-02-20"],
  ["1699-02-10", "1699/1700-02-10", "1700-02-20"],
  ["1700-04-02", "1700-04-02", "1700-04-13"],
  ["1700-04", "1700-04", "1700-04"],
  ["1699/1700", "1699/1700", "1700"],
  ["1699/1700-03", "1699/1700-03", "1700-03"],
  ["1699-03", "1699-03", "1699-03"],
  ["1699-03-24", "1699/1700-03-24", "1700-04-04"],
  ["1699-03-25", "1699-03-25", "1699-04-04"],
  ["1699-02-29", "1699/1700-02-29", "1700-03-11"],
  ["1752-09-02", "1752-09-02", "1752-09-13"],
  ["1699/1700-03-25", undefined, undefined],
  ["1699/1701-02-10", undefined, undefined],
  ["1699/01-02-10", undefined, undefined],
  ["1700-02-29", undefined, undefined],
])("%s in the Old Style is kept as %s and is %s", (written, text, ns) => {
  const old = parseOldStyle(written);
  expect([old?.text, old?.ns]).toEqual([text, ns]);
});

test("dates as people read them", () => {
  const event = { date: "1700-02-20", old_style: { date: "1699/1700-02-10" }, instrument: { signed: "1700-03" } };
  // Only the date has an Old Style form here, so the signing is read from the instrument and gets
  // no mark.
  expect([dateText(event, "date"), dateText(event, "signed")]).toEqual(["1699/1700-02-10 O.S.", "1700-03"]);
  const shown = ["2004-06-03", "2004-06", "2004", "1699/1700-02-10 O.S.", "1699 O.S.", "about 1850", null].map(usDate);
  expect(shown).toEqual(["06/03/2004", "06/2004", "2004", "02/10/1699/1700 O.S.", "1699 O.S.", "about 1850", ""]);
});
