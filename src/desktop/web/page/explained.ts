import { isPlain } from "../secrets/plain";
import { isPinWord } from "../secrets/words";
import type { SecretKind } from "../types";
import { typeOf } from "./describe";
import { attribute } from "./elements";
import type { Does, Form } from "./forms";
import { type Headings, headings } from "./headings";
import { labelAt } from "./labels";
import { asksWho, CAPTCHA, isOwnMatter, signsIn, takesDown } from "./private-words";
import type { Item } from "./reading-order";
import { type Asked, askedBy, askedByName, asksPerson, namesRecord, SAYS_RECORDS, SAYS_SEARCH } from "./search-words";
import type { SecretFields } from "./secret-fields";

/** A box as its form asks for it. */
interface Box {
  at: Element;
  label: string;
  /** What it holds by its own words, when that is a secret. */
  secret: SecretKind | "";
  /** It asks its owner who they are, or for what only they know. */
  who: boolean;
  asks: Asked | null;
}

/** What is asked for in a form, and which of it is part of a search of records. */
export interface Explained {
  /** Somebody signs in, proves who they are or pays here. */
  signsIn: boolean;
  boxes: ReadonlyMap<Element, Box>;
  /** Whether the value of one of its boxes is part of a search. */
  explains(box: Element, value: string): boolean;
  /** All that is typed here is the search's own, but for what shows that no program asks. */
  isSearch: boolean;
}

/** How much of a form is a search: all of it, its records' own things alone, or nothing. */
type Trust = "all" | "records" | "none";

export function explain(items: readonly Item[], form: Form, { kindOf, isSure }: SecretFields): Explained {
  const boxes = form.boxes.map((i): Box => {
    const { at, is } = items[i]!;
    const label = is === "tick" ? "" : labelAt(items, i);
    const names = ["name", "id"].map((name) => attribute(at, name)).join(" ");
    const words = `${label} ${attribute(at, "placeholder")}`;
    if (is === "tick") return { at, label, secret: "", who: false, asks: null };
    const secret = kindOf(at, label);
    if (!secret && isPinWord(`${words} ${names}`)) return { at, label, secret, who: false, asks: "record" }; // a parcel's
    // A list of codes shows them to everybody.
    const said = /\p{L}/u.test(words) ? words : names;
    return {
      at,
      label,
      secret,
      who: asksWho(at.localName === "select" ? said.replace(/codes?/gi, "") : said),
      asks: askedBy(label) ?? named(names, label),
    };
  });
  const said = headings(items, form);
  const isSignIn =
    boxes.some(({ at, label }) => isSure(at, label)) ||
    signsIn(said.own) ||
    (form.does === "other" && signsIn(buttonOf(items, form)));
  const trust = isSignIn ? "none" : trustIn(items, form, boxes, said);
  // Where nothing does, a box that nobody thought of may be anything.
  const known = boxes.filter(({ asks, label, who }) => !who && (asks || namesRecord(label)));
  const ofRecords = known.filter(({ asks, label }) => isOfRecords(asks) || namesRecord(label));
  const saysMuch =
    form.does === "searches" ||
    SAYS_SEARCH.test(said.own) ||
    SAYS_RECORDS.test(said.own) ||
    (known.length > 1 && ofRecords.length > 0);
  const byElement = new Map(boxes.map((box) => [box.at, box]));

  function explains(at: Element, value: string): boolean {
    const box = byElement.get(at);
    if (!box || trust === "none" || value.includes("@")) return false;
    if (isTick(at)) return trust === "all";
    if (box.secret || box.who) return false;
    if (trust === "records") return box.asks === "record" && !asksPerson(box.label);
    if (box.asks !== null || at.localName === "select") return true;
    return saysMuch && (isPlain(value) || (ofRecords.length > 1 && isRecordNumber(value)));
  }
  return { signsIn: isSignIn, boxes: byElement, explains, isSearch: trust === "all" };
}

const isOfRecords = (asks: Asked | null): boolean => asks === "record" || asks === "kept";

/** Any number but a card's, among boxes for records. */
const isRecordNumber = (value: string): boolean =>
  /^[\d\s./-]+$/.test(value) && !/^\d{13,}$/.test(value.replace(/\D/g, ""));

/** What those who wrote the page call a box, where its label says nothing known. */
function named(names: string, label: string): Asked | null {
  const asks = askedByName(names);
  return label && asks !== "record" ? null : asks;
}

export const isTick = (element: Element): boolean => /^(?:checkbox|radio)$/.test(typeOf(element));

const buttonOf = (items: readonly Item[], { button }: Form): string => (button === null ? "" : items[button]!.words);

function trustIn(items: readonly Item[], form: Form, boxes: readonly Box[], said: Headings): Trust {
  const records = boxes.filter(({ asks, who, secret }) => asks === "record" && !who && !secret);
  const least = records.length && form.does !== "other" ? "records" : "none";
  const asked = boxes.filter((box) => (box.who || box.secret) && !isHarmless(items, form, box, records.length > 0));
  // Among many boxes for records, one for an order's number or a customer's is the only one that stays.
  const ofRecords = boxes.filter(({ asks, who, secret }) => isOfRecords(asks) && !who && !secret);
  const isOdd = form.does === "searches" && ofRecords.length > Math.max(1, asked.length);
  if ((asked.length > 0 && !isOdd) || isPostal(boxes, form)) return least;
  if (isOwnMatter(said.own)) return least;
  if (form.does === "searches") return isVague(boxes, said.own) ? least : "all";
  if (takesDown(said.own) && !SAYS_SEARCH.test(said.own)) return least;
  return maySearch(boxes, form.does, said) ? "all" : "none";
}

/** A name and some number may as well be somebody's way to their own papers. */
function isVague(boxes: readonly Box[], heading: string): boolean {
  const asks = new Set(boxes.filter(({ at }) => !isTick(at)).map((box) => box.asks));
  const isOfRecord = (["record", "kept", "place"] as const).some((one) => asks.has(one));
  const isSaid = SAYS_RECORDS.test(heading) || SAYS_SEARCH.test(heading);
  return asks.has("person") && asks.has(null) && !isOfRecord && !isSaid;
}

/** Whether a button searches that doesn't say so. */
function maySearch(boxes: readonly Box[], does: Does, { own, all }: Headings): boolean {
  const asked = boxes.filter(({ at }) => !isTick(at)).map(({ asks }) => asks);
  const isKnown = asked.length > 0 && asked.every(Boolean);
  const asks = (...what: Asked[]) => what.some((one) => asked.includes(one));
  if (does === "other") return isKnown && asks("record") && !asks("person");
  if (
    asks("record", "kept") ||
    boxes.some(({ label }) => namesRecord(label)) ||
    (SAYS_SEARCH.test(all) && asked.some(Boolean))
  )
    return true;
  // A name alone, or with a town, may as well be the owner's.
  if (asks("person") || boxes.some(({ label }) => ZIP.test(label)))
    return isKnown && (does === "shows" || (SAYS_RECORDS.test(own) && asks("other")));
  if (SAYS_SEARCH.test(own) && SAYS_RECORDS.test(all)) return true;
  return SAYS_RECORDS.test(isKnown ? all : own) && asked.some(Boolean);
}

const ZIP = /\bzip\b|postal|postcode/i;

/** A search may ask for the characters in a picture, and an assessor's for a property's account. */
function isHarmless(items: readonly Item[], { boxes }: Form, { label, secret }: Box, asksRecords: boolean): boolean {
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
