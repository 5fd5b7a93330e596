import type { ChainDoc, EventRecord, Fields, LineRecord } from "../../chain/types";

/**
 * A made-up farm on Mill Road: carved up after 1921, one piece held in shares, one merged into its neighbour, one taken
 * for the road. A deed a line: its id, date, book/page, kind, grantor > grantee.
 */
const DEEDS = `
  farm  f1 1751-03-11 31/412   Warranty deed            Ebenezer Howe > Amos Howe
  farm  f2 1802-10-02 118/77   Probate decree           Estate of Amos Howe > Lydia Howe
  farm  f3 1834-05-20 240/301  Warranty deed            Lydia Howe Barrett > Silas P. Thorndike
  farm  f4 1899-04-14 402/19   Warranty deed            Silas Thorndike > George W. Merrill and Ada F. Merrill, husband and wife
  farm  f5 1934-08-30 611/250  Quitclaim with covenant  Ada F. Merrill > Ruth M. Colby
  farm  f6 1961-06-01 902/144  Warranty deed            Ruth M. Colby > Mill Road Dairy, Inc.
  farm  f7 1988-11-17 1840/33  Quitclaim deed           Mill Road Dairy, Inc. > Thomas A. Whitcomb and Janet L. Whitcomb, Trustees of the Whitcomb Family Trust u/d/t March 3, 1986
  farm  f8 2016-07-08 3911/204 Fiduciary deed           Janet L. Whitcomb, Trustee > Owen Whitcomb
  brook b1 1921-09-09 530/18   Warranty deed            George W. Merrill and Ada F. Merrill > Chester Dunn
  brook b2 1946-02-25 701/92   Warranty deed            Chester Dunn > Frank Dunn and Walter Dunn
  brook b3 1958-03-03 860/411  Quitclaim deed           Frank Dunn > Helen Sawyer
  brook b4 1979-12-12 1312/6   Warranty deed            Helen Sawyer and Walter Dunn > Brookside Realty Trust
  hill  h1 1948-05-05 733/80   Warranty deed            Ruth M. Colby > Arthur Bean
  hill  h2 1972-10-10 1120/55  Foreclosure              Arthur Bean > Granite Savings Bank
  hill  h3 1974-01-15 1160/301 Warranty deed            Granite Savings Bank > Peter Kowalski
  gore  g1 1951-07-19 766/12   Warranty deed            Ruth M. Colby > State of New Hampshire
  pond  p1 1890-06-06 361/200  Warranty deed            Nathan Pike > Elias Pike
  pond  p2 1930-06-06 590/44   Tax deed                 Town of Milford > Ruth M. Colby
`;

const LOTS: LineRecord[] = [
  { id: "farm", name: "Map 12 Lot 4", notes: "SEARCHED: grantor index 1961 to 1988, nothing further found." },
  { id: "brook", name: "Map 12 Lot 4-1", from: "farm" },
  { id: "hill", name: "Map 12 Lot 4-2", from: "farm" },
  { id: "gore", name: "Map 12 Lot 4-3", from: "farm", ended: { date: "1953", reason: "taken for Route 101" } },
  { id: "pond", name: "Map 12 Lot 9" },
];

const MORE: Record<string, Fields> = {
  f1: { old_style: { signed: "1750/51-02-28" }, status: "verified" },
  f2: { status: "verified", notes: "Docket 2211; sole heir." },
  f3: {
    status: "verified",
    grantor_note: "Lydia Howe married Joseph Barrett in 1811 (Milford vital records).",
    documents: [
      {
        path: "deeds/240-301.pdf",
        label: "Book 240 Page 301",
        annotations: [
          { id: "n1", page: 1, quote: "Lydia Howe Barrett", target: { kind: "name", ids: ["f3"], role: "grantor" } },
          { id: "n2", page: 1, quote: "Silas P. Thorndike", target: { kind: "name", ids: ["f3"], role: "grantee" } },
        ],
      },
    ],
    description: "The homestead farm on both sides of Mill Road, one hundred ten acres more or less.",
  },
  f4: { status: "missing" },
  f5: { notes: "Reserves a right of way to the spring.", documents: [{ path: "deeds/611-250.pdf", label: "Deed" }] },
  f6: { merges: ["pond"], status: "questioned", documents: [{ path: "deeds/902-144.pdf" }] },
  f7: { status: "verified", documents: [{ path: "deeds/1840-33.pdf" }] },
  b2: { shares: [{ name: "Frank Dunn" }, { name: "Walter Dunn" }] },
  b3: { interest: { holder: "Frank Dunn" } },
  b4: { kind: "deed", status: "verified" },
  p2: { kind: "tax" },
};

export function millRoad(more: Record<string, Fields> = {}): ChainDoc {
  const events = DEEDS.trim()
    .split("\n")
    .map((row): EventRecord => {
      const [, line, id, date, book, page, type, grantor, grantee] =
        /^\s*(\w+)\s+(\w+)\s+(\S+)\s+(\d+)\/(\d+)\s+(.+?)\s{2,}(.+?) > (.+)$/.exec(row)!;
      const instrument = { type, book, page, recorded: date, signed: date };
      const record = { id, line, date, grantor, grantee, instrument } as EventRecord;
      return { ...record, ...MORE[id!], ...more[id!] };
    });
  const current_listings = [
    {
      id: "c1",
      line: "farm",
      event: "f8",
      book: "3911",
      page: "204",
      kind: "assessor",
      source: "Milford assessor's card",
      read: "2025-02-10",
      owner: "Owen Whitcomb",
    },
  ];
  return { chain: "0.4", title: "Howe farm, Mill Road", rev: 1, lines: LOTS, events, revisions: [], current_listings };
}
