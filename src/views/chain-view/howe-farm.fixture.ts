import type { ChainDoc, CurrentListing, EventRecord, Fields, LineRecord } from "../../chain/types";

/** A farm of 1838 as it was divided, sold and put together again: a chain to draw, with every kind of lot and deed. */
export function howeFarm(): ChainDoc {
  return {
    chain: "0.4",
    title: "Howe Farm, Lots 17 to 24",
    rev: 41,
    lines: LOTS.map(([id, name, from, more]) => ({ id, name, ...(from && { from }), ...more }) as LineRecord),
    events: DEEDS.flatMap(([line, deeds]) =>
      deeds
        .trim()
        .split("\n")
        .map((deed, at) => eventOf(line, at, deed)),
    ),
    current_listings: LISTINGS,
  };
}

const LOTS: [id: string, name: string, from?: string, more?: Fields][] = [
  ["farm", "Map 31 Lot 17"],
  ["mill", "Map 31 Lot 18", "farm"],
  ["orchard", "Map 31 Lot 19", "farm"],
  ["strip", "Strip by the brook", "mill"],
  ["meadow", "Map 31 Lot 20 (the Long Meadow, so called, with the old cart way)"],
  ["corner", "Map 31 Lot 21", "meadow"],
  ["old-school", "School lot"],
  ["school", "Map 31 Lot 22", "old-school"],
  ["house", "Map 31 Lot 23", "orchard"],
  ["wood", "Map 31 Lot 24"],
];

/** Date, grantor > grantee, and then: status, pages of its document, what else it is. */
const DEEDS: [line: string, deeds: string][] = [
  [
    "farm",
    `1838-04-02 Proprietors of Stowe > Asa Howe | verified 2
     1861-11-19 Est. of Asa Howe > John Howe | verified 3 | Probate
     1889-05-06 John Howe > John Howe Jr. | unreviewed 1
     1923-09-14 John Howe Jr. > Walter Pell | verified 2
     1958-06-03 Walter Pell > Ruth Pell Amory | verified 4
     1994-10-21 Ruth Pell Amory > Amory Family Trust | unreviewed 5`,
  ],
  [
    "mill",
    `1867-03-30 John Howe > Stowe Mill Company | verified 2
     1902-08-12 Stowe Mill Company > Ira Beal | missing
     1931-02-17 Ira Beal > Town of Stowe | questioned 1 | Tax taking
     1947-05-05 Town of Stowe > Carl Lund | unreviewed`,
  ],
  [
    "orchard",
    `1905-04-18 John Howe Jr. > Hannah Tripp | verified 2
     1936-12-01 Hannah Tripp > George Tripp | verified 2
     1971-07-09 George Tripp > Elm Homes, Inc. | unreviewed 3
     1971-07-09 Elm Homes, Inc. > Stowe Savings Bank | unreviewed 8 | Mortgage
     2003-03-28 Elm Homes, Inc. > Dana and Lee Ross | verified 2`,
  ],
  ["strip", "1911-10-02 Ira Beal > Hannah Tripp | verified 1"],
  [
    "meadow",
    `1849-06-11 Silas Gates > Amos Gates | unreviewed
     1898-01-25 Amos Gates > Gates Brothers | verified 2
     1952-06-03 Gates Brothers > Walter Pell | verified 2`,
  ],
  [
    "corner",
    `1926-05-20 Gates Brothers > Shell Road Garage | verified 1
     1964-08-31 Shell Road Garage > Paul Dussault | unreviewed 2
     2011-11-15 Paul Dussault > PD Realty LLC | verified 3`,
  ],
  [
    "old-school",
    `1856-09-01 Silas Gates > School District No. 4 | verified 1
     1919-04-07 School District No. 4 > Town of Stowe | unreviewed`,
  ],
  [
    "school",
    `1949-10-10 Town of Stowe > Grange No. 212 | verified 2
     1988-02-02 Grange No. 212 > Stowe Historical Society | verified 2`,
  ],
  ["house", "1999-05-14 Elm Homes, Inc. > Maria Silva | verified 2"],
];

const MORE = new Map<string, Fields>([
  ["farm5", { merges: ["meadow"] }],
  ["orchard2", { merges: ["strip"] }],
  ["school1", { whole: true }],
  [
    "house1",
    { description: "A certain parcel of land with the buildings thereon, being Lot 3 on a plan by E. Whitney." },
  ],
]);

const LISTINGS: CurrentListing[] = [
  ["farm", "farm6", today()],
  ["corner", "corner3", "2020-02-11"],
  ["house", "house1", today()],
].map(([line, event, read]) => ({
  id: `c-${line}`,
  line,
  event,
  kind: "assessor",
  source: "Stowe assessor's card",
  read,
}));

function eventOf(line: string, at: number, deed: string): EventRecord {
  const [head, state = "", type = "Deed"] = deed.trim().split(" | ");
  const [, date, grantor, grantee] = /^(\S+) (.*) > (.*)$/.exec(head!)!;
  const [status, pages] = state.split(" ");
  const id = `${line}${at + 1}`;
  const found = status !== "missing";
  return {
    id,
    line,
    date: date!,
    grantor,
    grantee,
    status,
    instrument: { type, ...(found && { book: String(Number(date!.slice(0, 4)) - 1700), page: String(40 + 7 * at) }) },
    ...(pages && { documents: [{ path: `deeds/${id}.pdf`, pages: Number(pages) }] }),
    ...MORE.get(id),
  };
}

function today(): string {
  const now = new Date();
  return [now.getFullYear(), now.getMonth() + 1, now.getDate()].map((part) => String(part).padStart(2, "0")).join("-");
}
