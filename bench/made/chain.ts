import type { ChainDoc, DocumentEntry, EventRecord, LineRecord, Revision } from "../../src/chain/types";
import { buyer, person, seller } from "./parties";
import { type Chance, chanceFrom } from "./random";

export interface ChainSize {
  instruments: number;
  /** An eighth as many as instruments, unless said. */
  lots?: number;
  seed?: number;
}

interface StandingLot {
  line: LineRecord;
  owner: string;
}

const FIRST_DAY = Date.UTC(1790, 0, 1) / 86_400_000;
const DAYS = 234 * 365;

/** A town's lots from its first grants to today: sold, inherited, split, put together again, and each deed read. */
export function madeUpChain({ instruments, lots = Math.ceil(instruments / 8), seed = 1 }: ChainSize): ChainDoc {
  const chance = chanceFrom(seed);
  const lines: LineRecord[] = [];
  const events: EventRecord[] = [];
  const revisions: Revision[] = [];
  const standing: StandingLot[] = [];

  const newLot = (owner: string, from?: string): StandingLot => {
    const number = lines.length + 1;
    const line: LineRecord = { id: `L${number}`, name: `Map ${1 + (number >> 6)} Lot ${number}`, from: from ?? null };
    lines.push(line);
    const lot = { line, owner };
    standing.push(lot);
    return lot;
  };

  for (let at = 0; at < instruments; at++) {
    const date = dayOf(FIRST_DAY + (at * DAYS) / instruments);
    const lotsDue = ((at + 1) * lots) / instruments;
    let lot = chance.one(standing);
    // A tenth of the lots are first grants; the others are carved out of them.
    if (lines.length < lotsDue)
      lot = !lot || chance.oneIn(10) ? newLot(person(chance)) : newLot(lot.owner, lot.line.id);
    const event = deed(chance, lot, at, date);
    if (chance.oneIn(40)) takeNeighbour(chance, standing, lot, event);
    events.push(event);
    const summary = `Added ${event.id}: ${event.grantor} to ${event.grantee} (${date})`;
    revisions.push({ rev: at + 1, at: `2025-03-03T13:30:${at % 60}Z`, by: "merro", op: "add", summary });
  }
  return { chain: "0.11", title: "Made-up town", rev: revisions.length, lines, events, revisions };
}

function takeNeighbour(chance: Chance, standing: StandingLot[], lot: StandingLot, event: EventRecord): void {
  const neighbour = chance.whole(standing.length);
  if (standing[neighbour] === lot) return;
  event.merges = [standing[neighbour]!.line.id];
  standing.splice(neighbour, 1);
}

function deed(chance: Chance, lot: StandingLot, at: number, date: string): EventRecord {
  const id = `d${at + 1}`;
  const [grantor, grantee] = [seller(chance, lot.owner), buyer(chance)];
  const [book, page] = [String(1 + Math.floor(at / 300)), String(1 + (at % 300) * 2)];
  const land = `A certain lot of land with the buildings thereon, being ${lot.line.name}, bounded northerly by land of ${person(chance)}`;
  lot.owner = grantee;
  const event: EventRecord = {
    id,
    line: lot.line.id,
    date,
    kind: chance.one(["deed", "deed", "deed", "deed", "probate", "foreclosure", "tax"]),
    grantor,
    grantee,
    description: land,
    sources: [`Registry of Deeds, Book ${book}, Page ${page}`],
    instrument: { type: "Warranty Deed", book, page, recorded: date, signed: date, registry: "Registry of Deeds" },
    status: chance.one(["verified", "unreviewed"]),
    filed_at: "2025-03-03T19:40:36.000Z",
  };
  if (chance.oneIn(2)) event.notes = `CONVEYS ALL: the same premises conveyed to ${grantor}\nSEARCHED: grantor index.`;
  if (chance.oneIn(12)) event.exceptions = [{ key: "x1", kind: "reservation", words: "a right of way to the spring" }];
  if (chance.oneIn(30) && grantee.includes(" and ")) {
    event.shares = grantee.split(" and ").map((name) => ({ name: name.split(",")[0]!, share: "1/2" }));
  }
  if (!chance.oneIn(5)) event.documents = [scan(chance, event, land)];
  return event;
}

/** The deed's own pages, with the words that name its parties, its lot and a corner of it. */
function scan(chance: Chance, { id, line, grantor, grantee }: EventRecord, land: string): DocumentEntry {
  const sha256 = Array.from({ length: 8 }, () => (chance.whole(2 ** 32) + 2 ** 32).toString(16).slice(1)).join("");
  const words = (quote: string | undefined, kind: string, of: string, role?: string) => ({
    page: 1,
    quote,
    target: { kind, ids: [of], ...(role && { role }) },
    certainty: "direct",
  });
  const annotations = [
    words(grantor, "name", id, "grantor"),
    words(grantee, "name", id, "grantee"),
    words(land, "parcel", line),
    words("an iron pin set in the stone wall", "monument", `m${chance.whole(5000)}`),
  ];
  return {
    path: `../../library/${sha256}.pdf`,
    sha256,
    type: "application/pdf",
    bytes: 1000 + chance.whole(90_000),
    pages: 1 + chance.whole(4),
    label: "Warranty Deed",
    added: "2025-03-03",
    annotations: annotations.map((annotation, at) => ({ ...annotation, id: `n${at + 1}` })),
  };
}

const dayOf = (day: number): string => new Date(Math.floor(day) * 86_400_000).toISOString().slice(0, 10);
