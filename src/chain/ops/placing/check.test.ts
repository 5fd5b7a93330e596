import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { sketch } from "../../sketch.fixture";
import type { Fields } from "../../types";
import { placedProblem } from "./check";

afterEach(() => vi.unstubAllEnvs());

interface Case {
  /** The deed to be filed on lot A: Fry to Poe in 1930, in book 300, page 3. */
  deed?: Fields;
  /** The lot's other deed, a1: Roe to Day in 1950, in book 100, page 1; null where it has none. */
  other?: Fields | null;
  line?: Fields;
  draw?: Fields;
  how?: string;
  file?: string;
}

/** Lot A lies on Elm Road; on lot B, John Q. Fry took a deed. */
function refused({ deed, other = {}, line, draw, how, file }: Case): string {
  const doc = sketch(`A: ${other ? "1950 Roe > Day" : ""}\nB: 1920 Roe > Fry, John Q.`, {
    A: { name: "5 Elm Road", ...line },
    ...(other && { a1: other }),
  });
  const event = {
    id: "n",
    line: "A",
    date: "1930",
    grantor: "John Fry",
    grantee: "Poe",
    instrument: { book: "300", page: "3" },
  };
  return placedProblem(doc, { ...event, ...deed }, draw, how, file);
}

const placed = (quote: string, basis = "description", more: Fields = {}) => ({ placed: { basis, quote, ...more } });
const ELSEWHERE = { description: "on Oak Street" };

test.each<[string, Case, string]>([
  ["a deed known from a recital alone", { deed: { status: "missing" } }, ""],
  ["an instrument that passes no land", { deed: { kind: "other", instrument: { type: "Lease" } } }, ""],
  ["a line's first deed whose grantor is new", { other: null, deed: { grantor: "Ash" } }, ""],
  ["a first deed tied by its name alone", { other: null }, "Line A (5 Elm Road) has no deed yet, and only a name"],
  [
    "a first deed on another street",
    { other: null, deed: ELSEWHERE },
    "This deed's land is on Oak Street, and lot A (5 Elm Road) is on Elm Road by",
  ],
  ["a first deed where the lot names no street", { other: null, deed: ELSEWHERE, line: { name: "A" } }, ""],
  ["a description alone", { deed: { description: "on Elm Road" } }, "Line A (5 Elm Road) has deeds already."],
  ["drawn calls", { draw: { calls: ["N 10 E"] } }, ""],
  ["no calls", { draw: { calls: [], parcel: { quote: " " } } }, "Line A (5 Elm Road) has deeds already."],
  ["parcel words on the lot's street", { draw: { parcel: { quote: "on Elm Road" } } }, ""],
  [
    "parcel words on another street",
    { draw: { parcel: { quote: "on Oak St." } } },
    "This deed's land is on Oak Street",
  ],
  ["a deed that repeats one of the lot", { deed: ELSEWHERE, draw: { same_as: "a1" } }, ""],
  ["a placing that can't be read", { deed: placed("Elm Road", "name") }, '"placed.basis" is one of'],
  ["a placing of names alone", { deed: placed("from John Fry to Poe") }, 'The "placed" words are only names'],
  ["a placing without a street", { deed: placed("lot 4 on a plan", "plan") }, ""],
  ["the owner's word", { deed: { ...ELSEWHERE, ...placed("it is mine", "user") } }, ""],
  [
    "a lot across the street",
    { deed: placed("on the northerly side of Elm Road"), other: { notes: "on the south side of Elm Road" } },
    "This deed is on the north side of Elm Road, and a1 on line A (5 Elm Road) is on the south side: not the same land.",
  ],
])("%s", (_, given, refusal) => {
  const answer = refused(given);
  if (refusal) expect(answer).toContain(refusal);
  else expect(answer).toBe("");
});

const repeats = (quote: string, more?: Fields) => ({ ...ELSEWHERE, ...placed(quote, "same as", more) });

test.each<[string, string]>([
  ["being the same premises described in Book 100 Page 1", ""],
  ["a portion of the lot in Book 100 Page 1; Also the land in 100/1", ""],
  ["excepting the lot of J. Ash described in Book 100 Page 1", "This deed's land is on Oak Street"],
  ["excepting a lot. Being the land in Book 100 Page 1", ""],
  ["being the same land described in Book 100 Page 1", ""],
  ["on land described in Book 100 Page 1", "This deed's land is on Oak Street"],
  [
    "being a portion of the lot described in Book 100 Page 1",
    'Not now: your quote takes "a portion of" a1 (Book 100 Page 1), so this deed\'s land is part of lot A (5 Elm Road)',
  ],
])("a deed on another street that repeats the lot's deed by '%s'", (quote, refusal) => {
  const answer = refused({ deed: repeats(quote) });
  if (refusal) expect(answer).toContain(refusal);
  else expect(answer).toBe("");
});

const RECITAL = "being the same premises conveyed by deed in Book 300 Page 3";

test("a later deed's recital places a deed once that deed's own description holds it", () => {
  const deed = repeats(RECITAL, { same_as: "a1" });
  expect(refused({ deed, other: { description: `A lot on Elm Road, ${RECITAL}` } })).toBe("");
  expect(refused({ deed, other: { description: "A lot on Elm Road" }, how: "cli" })).toBe(
    "Not now: lot A (5 Elm Road) takes this deed on a later deed's recital of it as the same premises only when that deed's own description, on the record, recites it too, and a1's description on the record doesn't recite Book 300 Page 3 as the same premises. " +
      "Next: check a1's description against its page text: if that text recites Book 300 Page 3 as you quoted and the description on the record left it out, record its words in full: corvane-chain amend <file> --event a1 --description \"<a1's own words>\"; then file this deed again as you did. " +
      "If a1's own words don't recite Book 300 Page 3 as the same premises, that recital doesn't place it: this deed's own words put its land on Oak Street, so file it on the lot where it lies, or on a line of its own until it's placed.",
  );
  expect(refused({ deed: repeats(RECITAL) })).toContain(
    'and a1 has no description on the record yet. Next: read a1\'s page text, filing it first if it isn\'t filed, and record a1\'s description from it: send the card {"event": {"id": "a1", "description": "<a1\'s own words>"}}, which deed-card files as an amendment of a1; then file this deed again as you did, with "same_as": "a1" in "placed". If',
  );
});

test("a recital that no deed of the line can hold is named wrongly", () => {
  expect(refused({ deed: repeats(RECITAL, { same_as: "a1" }), other: { date: "1910" } })).toContain(
    'and "same_as" names a1 (1910), which is older than this deed, so its words can\'t recite it. Next: file the deed whose',
  );
  expect(refused({ deed: repeats(RECITAL, { same_as: "z" }) })).toContain(
    'and "same_as" names z, and no deed on line A has that id. Next: give "same_as" in "placed" the id of the later deed whose recital you quoted (a1), or',
  );
  expect(refused({ deed: repeats(RECITAL), other: { date: "1910" } })).toContain(
    "and no deed on line A is as late as this one, so none of them can have recited it. Next: file",
  );
});

test("beside the chain's file, the brief's streets and the record of the owner's saves count", () => {
  const folder = mkdtempSync(join(tmpdir(), "placing-"));
  const file = join(folder, "job.chain");
  const deed = placed("on Oak Street");
  expect(refused({ deed, file })).toContain("This deed's land is on Oak Street");
  writeFileSync(
    join(folder, "a.deedmap.brief"),
    JSON.stringify({ same_streets: [{ streets: ["Elm Road", "Oak Street"] }] }),
  );
  expect(refused({ deed, file })).toBe("");
  vi.stubEnv("CORVANE_USER_SAVES", folder);
  expect(refused({ deed: placed("on Ash Street", "user"), file })).toContain("This deed's land is on Ash Street");
  rmSync(folder, { recursive: true });
});
