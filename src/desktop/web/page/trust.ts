import type { SecretKind } from "../types";
import { isList, typeOf } from "./describe";
import type { Does, Form } from "./forms";
import type { Headings } from "./headings";
import { CAPTCHA, isOwnMatter, takesDown } from "./private-words";
import type { Item } from "./reading-order";
import { ASKS_SEARCH, type Asked, namesRecord, SAYS_RECORDS, SAYS_SEARCH } from "./search-words";

/** A box as its form asks for it. */
export interface Box {
  at: Element;
  label: string;
  /** What it holds by its own words, when that is a secret. */
  secret: SecretKind | "";
  /** It asks its owner who they are, or for what only they know. */
  who: boolean;
  asks: Asked | null;
}

/** How much of a form is a search: all of it, its records' own things alone, or nothing. */
export type Trust = "all" | "records" | "none";

export const isTick = (element: Element): boolean => /^(?:checkbox|radio)$/.test(typeOf(element));

export const isOfRecords = (asks: Asked | null): boolean => asks === "record" || asks === "kept";

/** How much of a form where nobody signs in is a search. */
export function trustIn(items: readonly Item[], form: Form, boxes: readonly Box[], said: Headings): Trust {
  const records = boxes.filter(({ asks, who, secret }) => asks === "record" && !who && !secret);
  const least = records.length && form.does !== "other" ? "records" : "none";
  const asked = boxes.filter(
    (box) => (box.who || box.secret) && !isHarmless(items, form, box, records.length > 0, said),
  );
  // Among many boxes for records, one for an order's number or a customer's is the only one that stays.
  const ofRecords = boxes.filter(({ asks, who, secret }) => isOfRecords(asks) && !who && !secret);
  const isOdd = form.does === "searches" && ofRecords.length > Math.max(1, asked.length);
  if ((asked.length > 0 && !isOdd) || isPostal(boxes, form)) return least;
  if (isOwnMatter(said.own)) return least;
  if (form.does === "searches") return isVague(boxes, said.own) ? least : "all";
  if (takesDown(said.own) && !SAYS_SEARCH.test(said.own)) return least;
  return maySearch(boxes, form.does, said) ? "all" : "none";
}

/** A name and some number may as well be somebody's way to their own papers, and so may boxes of which none is known. */
function isVague(boxes: readonly Box[], heading: string): boolean {
  const typed = boxes.filter(({ at }) => !isTick(at));
  const asks = new Set(typed.map((box) => box.asks));
  const written = typed.filter(({ at }) => !isList(at));
  if (
    written.length > 1 &&
    written.every(({ asks, label }) => !asks && !ASKS_SEARCH.test(label) && !namesRecord(label))
  )
    return true;
  const unknown = written.filter(({ asks }) => !asks);
  const isOfRecord = (["record", "kept", "place"] as const).some((one) => asks.has(one));
  const isSaid = SAYS_RECORDS.test(heading) || SAYS_SEARCH.test(heading);
  return asks.has("person") && asks.has(null) && !isOfRecord && (!isSaid || unknown.length * 2 > written.length);
}

/** Whether a button searches that doesn't say so. */
function maySearch(boxes: readonly Box[], does: Does, { own, all }: Headings): boolean {
  const asked = boxes.filter(({ at }) => !isTick(at)).map(({ asks }) => asks);
  const isKnown = asked.length > 0 && asked.every(Boolean);
  const asks = (...what: Asked[]) => what.some((one) => asked.includes(one));
  if (does === "other") return isKnown && asks("record") && !asks("person");
  const isSearched = ({ label }: Box) => namesRecord(label) || ASKS_SEARCH.test(label);
  if (asks("record", "kept") || boxes.some(isSearched) || (SAYS_SEARCH.test(all) && asked.some(Boolean))) return true;
  if (does === "shows" && isKnown) return true;
  // A name alone, or with a town, may as well be the owner's.
  if (asks("person") || boxes.some(({ label }) => ZIP.test(label)))
    return isKnown && SAYS_RECORDS.test(own) && asks("other");
  if (SAYS_SEARCH.test(own) && SAYS_RECORDS.test(all)) return true;
  return SAYS_RECORDS.test(isKnown ? all : own) && asked.some(Boolean);
}

const ZIP = /\bzip\b|postal|postcode/i;

const SAYS_PROPERTY = /\b(?:propert(?:y|ies)|parcels?|assess\w*)\b/i;
const PROPERTYS_NUMBER = /^\W*(?:pin|account|acct)\W*(?:no|num|number)?\W*$/i;

/** A search may ask for the characters in a picture, and an assessor's for a property's account. */
export function isHarmless(
  items: readonly Item[],
  { boxes }: Form,
  { label, secret }: Box,
  asksRecords: boolean,
  said: Headings,
): boolean {
  if (PROPERTYS_NUMBER.test(label) && SAYS_PROPERTY.test(said.own)) return true;
  if (/account|acct/i.test(label) && (!secret || secret === "payment")) return asksRecords;
  if (CAPTCHA.test(label) && asksRecords) return true;
  if (/creditor|passed/i.test(label)) return true; // the rules of secrets look for "credit" and "pass"
  const around = items.slice(Math.max(0, boxes[0]! - 1), boxes.at(-1)! + 4);
  const isPictured = around.some(
    ({ is, words }) => is === "picture" && /captcha|verif|secur|code|rand|challenge/i.test(words),
  );
  return isPictured && /captcha|code|character|letters|text|picture|image/i.test(label);
}

/** Where a copy is to be sent. */
function isPostal(boxes: readonly Box[], { does }: Form): boolean {
  const asks = (what: RegExp) => boxes.some(({ label }) => what.test(label));
  return (
    does !== "searches" &&
    asks(/name/i) &&
    asks(/street|address/i) &&
    asks(/\bzip\b|postal|postcode|\bstate\b|\bcity\b/i)
  );
}
