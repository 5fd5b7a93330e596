/** Whether a deed's words put its land on other streets than its lot's. */
import { isRecord } from "../../../base";
import { parseDate } from "../../model/dates";
import { whereLand } from "../../model/places/streets";
import { bookAndPage, isDigits, lastSentence, PART_WORDS, placedField, recitedWhole } from "../../model/placing";
import { isGiven, textOf } from "../../model/text";
import { setsApart } from "../../model/words/sentences";
import type { ChainDoc, EventRecord, LandPlace, Placed } from "../../types";
import { findLine } from "../lookup";
import { sameStreetsHere } from "../reports/brief";
import { deedIdentity, userMarkCounts } from "../user-saves";
import {
  type Filing,
  filingOf,
  type MisnamedRecital,
  misnamedRecital,
  otherStreets,
  portionQuoted,
  type UnprovedRecital,
  unprovedRecital,
} from "./refusals";

/** What a "same as" placing shows of the lot's deeds. */
interface Repeats {
  whole?: boolean;
  unproved?: UnprovedRecital;
  misnamed?: MisnamedRecital;
  portionOf?: EventRecord;
}

/** `placed` is the deed's placing as read; null for none, and read from the deed where it isn't given. */
export function awayFromLot(
  doc: ChainDoc,
  event: EventRecord,
  draw: unknown,
  others: readonly EventRecord[],
  placed: Placed | null | undefined,
  file?: string | null,
  how?: string,
): string {
  const placing = placed === undefined ? placingOf(event) : placed;
  if (placing?.basis === "user" && ownersWord(event, placing, file)) return "";
  if (isRecord(draw) && others.some((other) => other.id === draw.same_as)) return "";
  const repeats = placing?.basis === "same as" ? repeatsOf(event, placing, others) : {};
  if (repeats.whole) return "";

  const land = whereLand(joined(placing?.quote, parcelWords(draw), event.description));
  if (land.streets.size === 0) return "";
  const line = findLine(doc, event.line);
  const lotWords = others.flatMap((other) => [other.description, placedQuote(other)]);
  const lotLand = whereLand(joined(...lotWords, line?.name, line?.address));
  if (lotLand.streets.size === 0 || shareStreet(land, lotLand, file)) return "";
  return refusal(filingOf(doc, event, how), event, repeats, streetsText(land), streetsText(lotLand));
}

function refusal(filing: Filing, event: EventRecord, repeats: Repeats, streets: string, lotStreets: string): string {
  const { unproved, misnamed, portionOf } = repeats;
  if (unproved) return unprovedRecital(filing, unproved, streets);
  if (misnamed) return misnamedRecital(filing, misnamed, streets);
  if (portionOf) return portionQuoted(filing, event, portionOf, streets);
  return otherStreets(filing, streets, lotStreets);
}

function placingOf({ placed }: EventRecord): Placed | null {
  try {
    return isGiven(placed) ? placedField(placed) : null;
  } catch {
    return null; // The placing check itself answers what is wrong with it.
  }
}

function ownersWord(event: EventRecord, { quote }: Placed, file: string | null | undefined): boolean {
  return userMarkCounts(file, "placed", [deedIdentity(event), textOf(event.line), quote.trim()]);
}

function repeatsOf(event: EventRecord, placing: Placed, others: readonly EventRecord[]): Repeats {
  let portionOf: EventRecord | undefined;
  for (const other of others) {
    const cited = citedIn(placing.quote, other);
    if (cited === "whole") return { whole: true };
    if (cited === "part") portionOf ??= other;
  }
  return { ...recitalOf(event, placing, others), portionOf };
}

/** Whether a quote takes another deed's land, whole or in part, by its book and page. */
function citedIn(quote: string, other: EventRecord): "whole" | "part" | null {
  const [book, page] = bookAndPage(other);
  if (!isDigits(book) || !isDigits(page)) return null;
  const citation = new RegExp(
    `\\b(?:(?:Book|Bk\\.?|Volume|Vol\\.?)\\s*${book}\\s*,?\\s*(?:Page|Pg\\.?|P\\.)\\s*${page}|${book}\\s*/\\s*${page})\\b`,
    "gi",
  );
  let part = false;
  for (const { index } of quote.matchAll(citation)) {
    const before = quote.slice(Math.max(0, index - 120), index);
    if (setsApart(before)) continue;
    if (!PART_WORDS.test(lastSentence(before))) return "whole";
    part = true;
  }
  return part ? "part" : null;
}

/** Where the quote is a later deed's recital of this one, that deed's own description must recite it too. */
function recitalOf(event: EventRecord, placing: Placed, others: readonly EventRecord[]): Repeats {
  if (!recitedWhole(placing.quote, event, setsApart)) return {};
  const date = parseDate(event.date);
  const later = others.filter((other) => {
    const otherDate = parseDate(other.date);
    return !date || !otherDate || otherDate.key >= date.key;
  });
  const sameAs = placing.same_as;
  const named = sameAs ? others.find((other) => other.id === sameAs) : undefined;
  const candidates = sameAs ? later.filter((other) => other === named) : later;
  if (candidates.some((other) => recitedWhole(other.description, event, setsApart))) return { whole: true };
  return candidates.length > 0 ? { unproved: { event, named, candidates } } : { misnamed: { sameAs, named, later } };
}

function shareStreet(land: LandPlace, lotLand: LandPlace, file: string | null | undefined): boolean {
  const ofLot = (street: string) => lotLand.streets.has(street);
  if ([...land.streets].some(ofLot)) return true;
  // The owner may have said that two names are one road.
  return sameStreetsHere(file).some(
    ([one, other]) => (land.streets.has(one) && ofLot(other)) || (land.streets.has(other) && ofLot(one)),
  );
}

function streetsText({ streets, names }: LandPlace): string {
  return [...streets].map((street) => names.get(street) ?? street).join(" and ");
}

/** The words that a deed's card ties to the lot. */
export function parcelWords(draw: unknown): string {
  const quote = isRecord(draw) && isRecord(draw.parcel) ? textOf(draw.parcel.quote) : "";
  return quote.trim() ? quote : "";
}

export function placedQuote({ placed }: EventRecord): string {
  return isRecord(placed) ? textOf(placed.quote) : "";
}

export function joined(...texts: unknown[]): string {
  return texts.map(textOf).filter(Boolean).join("\n");
}
