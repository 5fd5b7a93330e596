/** Files what research found: searches, recitals, explanations and current listings. They are added, never edited. */
import { CURRENT_COMMAND, EXPLAIN_COMMAND, RECITAL_COMMAND, SEARCH_COMMAND } from "../agentwords";
import { build } from "../model/graph";
import { lotTitle } from "../model/owners/owners";
import { listingProblem } from "../model/research/listing-checks";
import { deedCites, LISTING_KEYS, listingDeed, listingProves, newestDeeds } from "../model/research/listings";
import { SEARCH_KEYS } from "../model/research/search-fields";
import {
  EXPLANATION_KEYS,
  explanationProblem,
  RECITAL_KEYS,
  recitalProblem,
  searchProblem,
} from "../model/research/searches";
import { intOf, isGiven, list, listingText } from "../model/text";
import type { ChainDoc, Change, CurrentListing, Fields, FieldsOf } from "../types";
import { draft, finish, isSettling, writerOf } from "./finish";
import { nextRecordId, writeListing } from "./new-records";

interface RecordList {
  name: "searches" | "recitals" | "explanations";
  prefix: string;
  keys: readonly string[];
  problem(record: Fields, doc: ChainDoc): string;
  said(record: Fields): string;
}

function recordLists(): RecordList[] {
  return [
    { name: "searches", prefix: "s", keys: SEARCH_KEYS, problem: searchProblem, said: searchSaid },
    {
      name: "recitals",
      prefix: "r",
      keys: RECITAL_KEYS,
      problem: recitalProblem,
      said: ({ key, event, page }) => `the recital of ${key} in ${event}, page ${page}`,
    },
    {
      name: "explanations",
      prefix: "x",
      keys: EXPLANATION_KEYS,
      problem: explanationProblem,
      said: ({ about, cause }) => `why ${about}'s grantor differs: ${cause}`,
    },
  ];
}

/** Files a record that the agent's gap tool has checked. */
export function record(given: ChainDoc, fields: FieldsOf<"record">): Change {
  if (!isSettling(fields)) {
    throw new Error(
      `Searches, recitals, explanations and current listings are recorded only by the gap-analysis tool (${SEARCH_COMMAND}, ${RECITAL_COMMAND}, ${EXPLAIN_COMMAND}, ${CURRENT_COMMAND}), which checks them first.`,
    );
  }
  const { list: name, by } = fields;
  const records = recordLists().find((one) => one.name === name);
  if (!records && name !== "current_listings") {
    throw new Error("record needs --list searches, recitals, explanations or current_listings.");
  }
  const entry = entryOf(fields.entry);
  const problem = records
    ? records.problem(entry, given)
    : listingProblem(entry, given, { address: true, owner: true });
  if (problem) throw new Error(problem);

  const doc = draft(given);
  if (!records) return writeListing(doc, entry, by);
  const held = list(doc[records.name]);
  const id = nextRecordId(held, records.prefix);
  const written = { ...tidied(entry, records.keys), id, at: new Date().toISOString(), by: writerOf(by) };
  Object.assign(doc, { [records.name]: [...held, written] });
  return finish(doc, "record", `Recorded ${records.said(written)} (${id})`, by);
}

function entryOf(entry: Fields | string): Fields {
  if (typeof entry !== "string") return entry;
  try {
    return JSON.parse(entry);
  } catch {
    throw new Error("--entry must be JSON.");
  }
}

const NUMBERS = ["first", "last", "records_from", "found", "page"];
const OWN_KEYS = ["id", "at", "by"];

function tidied(entry: Fields, keys: readonly string[]): Fields {
  const written: Fields = {};
  for (const key of keys) {
    const value = entry[key];
    if (OWN_KEYS.includes(key) || !isGiven(value)) continue;
    if (NUMBERS.includes(key)) written[key] = intOf(value);
    else written[key] = Array.isArray(value) ? value.map(listingText).filter(Boolean) : listingText(value);
  }
  return written;
}

function searchSaid({ direction, about, tool_fault, not_run, first, last, found }: Fields): string {
  const outcome = tool_fault ? "Corvane's tool failed" : not_run ? "not run" : `${first}-${last}, found ${found}`;
  return `a ${direction} search about ${about}, ${outcome}`;
}

/** The owner's own word that a lot's newest deed is the latest, from a source they read. */
export function markCurrent(given: ChainDoc, fields: FieldsOf<"markCurrent">): Change {
  if (fields.by !== "user") {
    throw new Error(
      `Only the owner marks a lot current by hand, in Corvane's own window (right-click the lot, then Mark Current…). Merro records a current listing with ${CURRENT_COMMAND}.`,
    );
  }
  const keys = LISTING_KEYS.filter((key) => !OWN_KEYS.includes(key) && isGiven(fields[key]));
  const listing: CurrentListing = Object.fromEntries(keys.map((key) => [key, fields[key]]));
  const problem = listingProblem(listing, given) || doubtOf(given, listing);
  if (problem) throw new Error(problem);
  return writeListing(draft(given), listing, "user");
}

/** Why a listing doesn't show that its lot reaches today. */
function doubtOf(doc: ChainDoc, listing: CurrentListing): string {
  const graph = build(doc);
  const doubt = listingProves(listing, graph);
  if (!doubt) return "";
  const lot = graph.lines.get(listingText(listing.line));
  const newest = lot && !lot.end ? newestDeeds(graph, lot) : [];
  const named = listingDeed(graph, listing);
  if (!newest[0] || (named && newest.includes(named))) return `${doubt} Nothing was saved.`;
  const other = named ? `, not ${deedCites(named)}` : "";
  return `${lotTitle(lot!.name)}'s newest deed is ${deedCites(newest[0])}${other}: only a listing that names it shows the lot reaches today. Nothing was saved.`;
}
