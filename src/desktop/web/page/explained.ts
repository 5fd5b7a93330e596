import { isPlain } from "../secrets/plain";
import { isParcels, isPinWord } from "../secrets/words";
import { isList, isMadeList } from "./describe";
import { attribute } from "./elements";
import type { Form } from "./forms";
import { headings } from "./headings";
import { groupAt, labelAt } from "./labels";
import { asksWho, signsIn } from "./private-words";
import type { Item } from "./reading-order";
import {
  type Asked,
  askedBy,
  askedByName,
  asksPerson,
  endsKnown,
  namesRecord,
  SAYS_RECORDS,
  SAYS_SEARCH,
} from "./search-words";
import type { SecretFields } from "./secret-fields";
import { type Box, isHarmless, isOfRecords, isTick, trustIn } from "./trust";
import { isCard, isCode, isNumbered, isPersons, isShort, looksRecorded } from "./values";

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

export function explain(items: readonly Item[], form: Form, { kindOf, isSure }: SecretFields): Explained {
  const all = form.boxes.map((i): Box => {
    const { at, is } = items[i]!;
    const label = is === "tick" ? "" : labelAt(items, i);
    const names = ["name", "id"].map((name) => attribute(at, name)).join(" ");
    const words = `${label} ${attribute(at, "placeholder")}`;
    if (is === "tick") return { at, label, secret: "", who: false, asks: null };
    const secret = kindOf(at, label);
    if (!secret && isPinWord(`${words} ${names}`)) return { at, label, secret, who: false, asks: "record" }; // a parcel's
    // A list of codes shows them to everybody.
    const said = /\p{L}/u.test(words) ? `${groupAt(items, i, label)} ${words}` : names;
    const asks = askedBy(label) ?? named(names, label);
    const who = asksWho(isList(at) ? said.replace(/codes?/gi, "") : said);
    return { at, label, secret, who: who || (!asks && GOES_TO.test(label)), asks };
  });
  // A list that a script made may as well be the page's own menu, as for its language.
  const boxes = all.filter(({ at, asks, secret, who }) => asks || secret || who || !isMadeList(at));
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
  const written = boxes.filter(({ at }) => !isTick(at) && !isList(at));
  const isOnly = written.length === 1;
  // Nothing here is surely a record's, and something is unknown.
  const isOdd =
    form.does !== "searches" &&
    !isOnly &&
    written.some(({ asks }) => !asks) &&
    !boxes.some(({ asks }) => asks === "record");
  // Names that follow a box for its owner are likely the owner's too.
  const firstOwn = boxes.findIndex((box) => (box.who || box.secret) && !isHarmless(items, form, box, true, said));
  const followsOwn = (box: Box) => firstOwn >= 0 && boxes.indexOf(box) > firstOwn;
  const byElement = new Map(boxes.map((box) => [box.at, box]));

  function explains(at: Element, value: string): boolean {
    const box = byElement.get(at);
    if (!box || trust === "none" || isPersons(value, isParcels(box.label))) return false;
    if (isTick(at)) return trust === "all";
    if (box.secret || box.who) return false;
    // Beside a card's number, three digits are its code.
    if (trust === "records" || boxes.some(({ at }) => isCard((at as HTMLInputElement).value ?? "")))
      return box.asks === "record" && !asksPerson(box.label);
    if (box.asks === "record" || isList(at)) return true;
    if ((!box.asks || box.asks === "person") && followsOwn(box)) return false;
    if (isCode(value, box.asks === "kept")) return false;
    if (box.asks === "person" && isNumbered(value)) return false;
    if (box.asks) return !isOdd || looksRecorded(value);
    if (isOnly) return saysMuch && isPlain(value);
    // A name may be a word to get in with, unless its label ends in a word that is known from searches.
    return (
      saysMuch &&
      (form.does === "searches" && (/\d/.test(value) || endsKnown(box.label)) ? looksRecorded(value) : isShort(value))
    );
  }
  return { signsIn: isSignIn, boxes: byElement, explains, isSearch: trust === "all" };
}

/** "Charge to", "Text alerts to": what the owner gets or owes, unless it is a known word of records, as "Conveyed to". */
const GOES_TO = /\p{L}\W+to\W*$/iu;

/** What those who wrote the page call a box, where its label says nothing known. */
function named(names: string, label: string): Asked | null {
  const asks = askedByName(names);
  return label && asks !== "record" ? null : asks;
}

const buttonOf = (items: readonly Item[], { button }: Form): string => (button === null ? "" : items[button]!.words);
