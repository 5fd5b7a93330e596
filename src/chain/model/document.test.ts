/*
 * Pins down how the format's version and ids are read, and which minor version a document's
 * contents call for. The chains come from one sketched deed with fields laid over its event, its
 * lot or the document itself.
 */
import { expect, test } from "vitest";
import { sketch } from "../sketch.fixture";
import type { ChainDoc, Fields } from "../types";
import { formatOf, isId, isNewerFormat, minorNeeded } from "./document";

// Leading spaces and a "v" are refused, a third number is passed over, and "04" counts as 4.
test.each([
  ["0.4", 0, 4],
  ["0.7.2", 0, 7],
  ["0.04", 0, 4],
  ["2.3", 2, 3],
  [0.5, 0, 5],
  [" 0.4", undefined, undefined],
  ["v0.4", undefined, undefined],
  ["0", undefined, undefined],
])("format %j is major %s, minor %s", (chain, major, minor) => {
  expect([formatOf(chain)?.major, formatOf(chain)?.minor]).toEqual([major, minor]);
  // A version that can't be read isn't treated as newer.
  expect(isNewerFormat({ chain })).toBe((major ?? 0) > 0);
});

test("ids are short texts of letters, digits, - and _", () => {
  expect(["5", "a-", "A_1", "x".repeat(64)].every(isId)).toBe(true);
  // The line break matters: the pattern must match to the very end of the text.
  expect([5, "-a", "_a", "", "a b", "a\n", "é", "x".repeat(65), null].some(isId)).toBe(false);
});

const event = (fields: Fields) => sketch("A: 1900 Roe > Day", { a1: fields });
const lot = (fields: Fields) => sketch("A: 1900 Roe > Day", { A: fields });
const doc = (fields: Fields) => ({ ...event({}), ...fields }) as ChainDoc;

// The rows for 0 hold fields that are there but say nothing. Where several fields count, the
// highest wins: a note needs 3 and a watermark 5, so the chain needs 5. Empty drawings and empty
// bounds still count as present.
test.each<[number, ChainDoc]>([
  [0, event({ grantor_note: "", documents: [{ path: "a", watermarked: false }] })],
  [0, doc({ lot_names: "none", asides: [] })],
  [3, event({ grantor_note: "Ann is now Mary" })],
  [5, event({ documents: [{ path: "a", watermarked: true }], grantor_note: "x" })],
  [8, lot({ at: "a1" })],
  [9, event({ drawings: [] })],
  [11, event({ exceptions: [{ words: "the barn lot" }] })],
  [12, event({ exceptions: [{ words: "the barn lot", bounds: "" }] })],
  [12, doc({ target: "Map 3 Lot 7" })],
  [14, doc({ current_listings: [{}] })],
  [15, lot({ tie: {} })],
])("a chain needs minor version %i: %#", (minor, chain) => {
  expect(minorNeeded(chain)).toBe(minor);
});
