import { canonicalUnit } from "../length-units";
import { type Fault, type Item, isNaming, itemsOf, type Way } from "./items";
import type { Part } from "./lengths";
import type { Role } from "./vocabulary";

/**
 * A length that can be the call's. "whole": said to be all of it. "pass": where the call passes something. "corner": where it
 * comes to one ("at 80 poles an oak").
 */
export interface Length {
  of: "call" | "whole" | "corner" | "pass";
  parts: readonly Part[];
  isAbout: boolean;
  at: number;
  end: number;
}

/** What each word of a call says. Nothing is passed over: what can't be told stands in `unknown` or `strays`. */
export interface Account {
  ways: (Item & Way)[];
  lengths: Length[];
  /** It runs along a curve, which only its chord makes a line. */
  isCurve: boolean;
  chord: { az?: number; length?: Length };
  /** The first words that nothing explains. */
  unknown: string | null;
  /** Words that can be read two ways: "Joseph West 20 rods", "Lot 4 1/2 mile". */
  twofold: string | null;
  /** How many numbers belong to nothing that the call says. */
  strays: number;
  /** Why a number or a bearing can't be used. */
  fault: Fault | null;
  /** "About north", "North or nearly so". */
  isNearly: boolean;
  /** A "thence" stands within it. */
  isSeveral: boolean;
  /** It names a side of the land by a direction. */
  hasSide: boolean;
  /** It says by whose land or to what corner it runs. */
  isLed: boolean;
  /** It gives figures with a unit, or a bearing's. */
  isMeasured: boolean;
  /** It begins by telling of a corner: "Beginning at a stake …", "from which an oak bears S 20 W 5 varas". */
  isOfCorner: boolean;
}

/** Where the reader stands: names are read behind "by" and "to" alone, and anything behind what tells of the lot. */
type Place = "open" | "along" | "corner" | "lot";

interface Walk extends Account {
  items: readonly Item[];
  place: Place;
  /** What the next number measures, where that isn't the call. */
  label: "chord" | "radius" | "arc" | "angle" | "size" | "whole" | null;
  /** It passes something, and may say where. */
  isPassing: boolean;
  /** The number that comes is a lot's, a page's or the like. */
  isNumbered: boolean;
  /** More numbers may follow it: "Lots 4, 5 and 6". */
  isList: boolean;
  /** Something else's bearing was read, and its length comes. */
  isOthers: boolean;
}

export function accountOf(text: string): Account {
  const walk: Walk = {
    items: itemsOf(text),
    ways: [],
    lengths: [],
    isCurve: false,
    chord: {},
    unknown: null,
    twofold: null,
    strays: 0,
    fault: null,
    isNearly: false,
    isSeveral: false,
    hasSide: false,
    isLed: false,
    isMeasured: false,
    isOfCorner: false,
    place: "open",
    label: null,
    isPassing: false,
    isNumbered: false,
    isList: false,
    isOthers: false,
  };
  walk.isOfCorner = rolesOf(walk.items[0]).has("ofCorner");
  walk.items.forEach((item, i) => {
    if (item.kind === "word") readWord(walk, item, i);
    else if (item.kind === "way") readWay(walk, item, i);
    else if (item.kind === "length") readLength(walk, item, i);
    else if (item.kind === "number") readNumber(walk, item, i);
    else if (item.kind === "angle") readAngle(walk, i);
    else if (item.kind === "area") walk.strays += walk.place === "open" ? 1 : 0;
    else if (item.kind === "fault") walk.fault ??= item;
    else readSign(walk, item, i);
    walk.isMeasured ||= givesMeasure(item);
  });
  return walk;
}

function givesMeasure(item: Item): boolean {
  if (item.kind === "length") return /\d/.test(item.text);
  return item.kind === "angle" || (item.kind === "way" && item.given === "figures");
}

const NONE: ReadonlySet<Role> = new Set();
const rolesOf = (item: Item | undefined): ReadonlySet<Role> => (item?.kind === "word" ? item.roles : NONE);
const isName = (item: Item | undefined) => item?.kind === "word" && isNaming(item.roles);
const isPause = (item: Item | undefined) => item?.kind === "sign" && /^[,;:.()[\]]$/.test(item.text);
const isCapital = ({ text }: Item) => /^\p{Lu}\p{Ll}/u.test(text);

const ownLength = ({ lengths }: Account) => lengths.find(({ of }) => of === "call" || of === "whole");

function readWord(walk: Walk, item: Item & { kind: "word" }, i: number): void {
  const { roles } = item;
  const before = walk.items[i - 1];
  const isDescribing = /^(?:double|triple|short|opposite|reverse)$/i.test(item.text) && isName(walk.items[i + 1]);
  const isNamed = walk.place !== "open" && (isCapital(item) || isDescribing);
  const isJoint = roles.has("plain") && /^(?:and|or|&)$/i.test(item.text);
  walk.isList = roles.has("numbered") ? /s$/i.test(item.text) : walk.isList && isJoint;
  walk.isNumbered = roles.has("numbered") || walk.isList;

  if (roles.has("next")) walk.isSeveral ||= isNextCall(walk, before, item);
  else if (walk.place === "lot") return;
  else if (roles.has("alters") && !isNamed) sayUnknown(walk, i);
  else if (roles.has("curve") || roles.has("chord") || roles.has("radius") || roles.has("arc"))
    readCurve(walk, item, i);
  else if (roles.has("angle")) walk.label = "angle";
  else if (roles.has("sizeOf")) walk.label = "size";
  else if (roles.has("whole")) readWhole(walk, before);
  else if (roles.has("about")) readAbout(walk, i);
  else if (roles.has("lot")) walk.place = "lot";
  else if (roles.has("corner") || (i === 0 && roles.has("ofCorner"))) lead(walk, "corner");
  else if (roles.has("along")) {
    // "… to the road, and by the road …" is another side.
    walk.isSeveral ||= walk.place === "corner" && walk.ways.length > 0 && /^and$/i.test(before?.text ?? "");
    lead(walk, "along");
    walk.isPassing ||= roles.has("pass");
  } else if (roles.has("go")) walk.place = "open";
  else if (isLostArticle(item, walk.items[i + 1])) sayUnknown(walk, i);
  else if (roles.has("plain")) return;
  else if (!isNamed && isLostUnit(walk, item, i)) walk.strays++;
  else if (walk.place === "open" && roles.has("mark") && ownLength(walk)) lead(walk, "corner");
  else if (walk.place === "open") sayUnknown(walk, i);
}

function lead(walk: Walk, place: Place): void {
  walk.place = place;
  walk.isLed = true;
}

/** "Land then of Howe" goes on, ", then by Howe" is another call. */
function isNextCall({ ways, lengths, isLed }: Walk, before: Item | undefined, { text }: Item): boolean {
  if (!ways.length && !lengths.length && !isLed) return false;
  return !/^then$/i.test(text) || isPause(before) || before?.text.toLowerCase() === "and";
}

/** Quotes the words that nothing explains, as far as they belong together. */
function sayUnknown(walk: Walk, i: number): void {
  let last = i;
  const isMore = (item: Item | undefined) => isName(item) || rolesOf(item).has("alters");
  while (last < i + 4 && isMore(walk.items[last + 1])) last++;
  walk.unknown ??= walk.items
    .slice(i, last + 1)
    .map(({ text }) => text)
    .join(" ");
}

/** "A | by the wall": what the article belonged to is lost. */
const isLostArticle = ({ text }: Item, next: Item | undefined) =>
  /^(?:an?|the)$/i.test(text) && /^(?:by|along|to|with|on|upon|from|until|crossing|as)\b/i.test(next?.text ?? "");

/** A unit without its number, as in "100 by the lot feet". The foot of a hill, a mile stone and an iron rod are things. */
function isLostUnit({ items, lengths }: Walk, { text, roles }: Item & { kind: "word" }, i: number): boolean {
  if (!canonicalUnit(text) || /^(?:foot|yard|step|ell|rd|m|in)$/i.test(text)) return false;
  if (/^(?:mile|link|chain)$/i.test(text)) return !isName(items[i + 1]);
  if (!roles.has("mark") || (items[i - 1]?.kind === "length" && /s$/i.test(text))) return true;
  const isThing = /^(?:an?|iron|steel|metal|light|power|telephone|utility|fence)$/i.test(items[i - 1]?.text ?? "");
  return !isThing && lengths.some(({ parts }) => !parts[0]!.unit);
}

function readCurve(walk: Walk, { roles }: Item & { kind: "word" }, i: number): void {
  const isStreet = isName(walk.items[i + 1]) && isCapital(walk.items[i + 1]!);
  if (isStreet && walk.place !== "open") return;
  if (roles.has("chord")) walk.label = "chord";
  else if (roles.has("radius")) walk.label = "radius";
  else if (roles.has("arc")) walk.label = "arc";
  if (walk.place === "corner" && !roles.has("chord")) return; // "to the beginning of a curve"
  walk.isCurve = true;
  walk.place = "along";
}

function readWhole(walk: Walk, before: Item | undefined): void {
  const last = walk.lengths.at(-1);
  if (last && before && before.at <= last.end && last.of === "call")
    last.of = "whole"; // "150 feet in all"
  else walk.label = "whole";
}

function readAbout(walk: Walk, i: number): void {
  const last = walk.lengths.at(-1);
  const before = walk.items[i - 1]?.text === "," ? walk.items[i - 2] : walk.items[i - 1];
  if (last && before?.end === last.end) last.isAbout = true;
  else if (!last && i === walk.items.length - 1)
    sayUnknown(walk, i); // cut off in the middle
  else if ([before, walk.items[i + 1]].some((item) => item?.kind === "way" && !item.isSide)) walk.isNearly = true;
}

/** Whether what stands at `i` tells where something else is: "| south of the house", "| distant from the wall". */
function isAway(items: readonly Item[], i: number): boolean {
  const at = items[i]?.kind === "way" ? i + 1 : i;
  const isEnd = !items[at + 1] || isPause(items[at + 1]); // "and 5 rods beyond" goes on
  return !isEnd && (rolesOf(items[at]).has("away") || items[at]?.text === "of");
}

function readWay(walk: Walk, item: Item & Way, i: number): void {
  const { items, place, label } = walk;
  const next = items[i + 1];
  if (place === "lot") {
    walk.strays += item.given === "figures" ? 1 : 0;
  } else if (item.isSide) {
    walk.hasSide = true;
    if (place === "open" && (walk.ways.length || walk.lengths.length)) sayUnknown(walk, i);
    if (place === "open") walk.place = "along";
  } else if (label === "chord") {
    if (walk.chord.az !== undefined && walk.chord.az !== item.az) walk.strays++;
    walk.chord.az = item.az;
  } else if (label === "radius") walk.label = null;
  else if (isElsewhere(walk, i)) {
    walk.isOthers = next?.kind === "length" || isPause(next) || rolesOf(next).has("plain");
    walk.place = "corner";
  } else if ((next?.text === "of" || (place !== "open" && rolesOf(next).has("away"))) && item.given !== "figures")
    walk.place = "along";
  else if (item.given !== "word" || place === "open" || !isSomebody(walk, item, i)) {
    walk.ways.push(item);
    walk.place = "open";
  }
}

/** "… to a stake from which an oak bears | S 20 W 5 varas", "… to a pin | S 40 W 212 feet from the corner". */
function isElsewhere(walk: Walk, i: number): boolean {
  const { items, place, ways } = walk;
  const before = items[i - 1]?.text === "." ? items[i - 2] : items[i - 1];
  const isBorne = rolesOf(before).has("bears");
  const isBehindAll = walk.isLed && !!ownLength(walk) && ways.length > 0;
  if (isBorne && (isBehindAll || walk.isOfCorner || place !== "open")) return true;
  return place !== "open" && items[i + 1]?.kind === "length" && isAway(items, i + 2);
}

/** Behind a name a bare "West" can be one too: "by land of Joseph West 20 rods". Then nobody can tell, unless a way is known. */
function isSomebody(walk: Walk, item: Item, i: number): boolean {
  const { items, ways } = walk;
  const [before, next] = [items[i - 1], items[i + 1]];
  if (isName(next) && !rolesOf(next).has("mark")) return true; // "by West Street"
  if (
    before?.kind === "number" &&
    items.slice(Math.max(0, i - 5), i).some(({ text }) => /^(?:township|range)s?$/i.test(text))
  )
    return true; // "Range 4 West"
  const behind = next?.text === "," ? items[i + 2] : next;
  const goesOn = behind?.kind === "length" || behind?.kind === "number" || rolesOf(behind).has("along");
  const isThing = rolesOf(before).has("thing") || rolesOf(before).has("side") || rolesOf(before).has("mark");
  if (goesOn && (isPause(before) || (isThing && !/^\p{Lu}/u.test(item.text)))) return false;
  // "North by land of Howe East 20 rods" can run either way.
  const isKnown = ways.some(({ given }) => given === "figures") || (ways.length > 0 && !goesOn);
  const isSurname = before && isName(before) && isCapital(before) && item.text.length > 1;
  if (!isKnown || !isSurname) walk.twofold ??= `${before?.text ?? ""} ${item.text}`.trim();
  return true;
}

function readLength(walk: Walk, item: Item & { kind: "length" }, i: number): void {
  const { items, place, label } = walk;
  const { length } = item;
  const [before, next] = [items[i - 1], items[i + 1]];
  const isAt =
    /^at\b/i.test(before?.text ?? "") ||
    (/^a distance of$/i.test(before?.text ?? "") && /^at$/i.test(items[i - 2]?.text ?? ""));
  const isBehindNumber = walk.isNumbered && before?.text !== ",";
  if (label === "angle") walk.label = null; // "to an angle in the wall"
  walk.isNumbered = false;
  if (length.fault) walk.fault ??= { of: "length", error: length.fault };
  else if (walk.isOthers) walk.isOthers = false;
  else if (place !== "open" && isThings(walk, item, i)) walk.isMeasured ||= !isName(next);
  else if (label === "whole") add("whole");
  else if (label === "chord" && !isAt && !walk.chord.length) walk.chord.length = own("call");
  else if (walk.chord.length && !label?.match(/arc|radius/)) walk.strays++;
  else if ((walk.label && !isAt) || rolesOf(next).has("radius")) walk.label = null;
  else if (place === "lot") walk.strays += rolesOf(before).has("lot") ? 0 : 1;
  else if (isAt && (walk.isPassing || rolesOf(next).has("pass"))) add("pass");
  else if (isAt && (/^an?$/i.test(next?.text ?? "") || rolesOf(next).has("mark"))) add("corner");
  else if (isAt || rolesOf(next).has("size")) walk.strays++;
  else if (next?.text === "of")
    walk.unknown ??= `${item.text} of`; // "the East 100 feet of Lot 4" is land, no side
  else if (length.isTwo && isBehindNumber) walk.twofold ??= `${before!.text} ${item.text}`;
  else add("call");

  function own(of: Length["of"]): Length {
    const isAbout = length.isAbout || rolesOf(before).has("about");
    return { of, parts: length.parts, isAbout, at: item.at, end: item.end };
  }
  function add(of: Length["of"]): void {
    walk.lengths.push(own(of));
    walk.label = null;
    walk.place = of === "call" || of === "whole" ? "open" : "along";
  }
}

/** "The | 20 foot road", "a road | 3 rods wide", "a pin | 3 feet from the wall", `a | 4" x 4" post`. */
function isThings({ items, place }: Walk, { length, text }: Item & { kind: "length" }, i: number): boolean {
  const [before, next] = [items[i - 1], items[i + 1]];
  if (before?.kind === "way" && before.isSide) return true; // "the westerly 20 feet of Lot 7"
  if (/^x$/i.test(next?.text ?? "") || /^x$/i.test(before?.text ?? "")) return true;
  const isMore = place === "corner" && /^and$/i.test(before?.text ?? "");
  if (!isMore && (rolesOf(next).has("size") || isAway(items, i + 1))) return true;
  const isArticle = /^(?:an?|the|said|this|that)$/i.test(before?.text ?? "");
  return isName(next) && (isArticle || (length.isShortForm && !/^(?:1|one|an?)\b/i.test(text)));
}

function readNumber(walk: Walk, item: Item & { kind: "number" }, i: number): void {
  const { items, place } = walk;
  const [before, next] = [items[i - 1], items[i + 1]];
  if (place === "lot" || (before?.kind === "way" && before.isSide)) return;
  const isNumbers = walk.isNumbered;
  walk.isNumbered = false;
  if (isNumbers) {
    walk.strays += item.isTwo || item.value < 1 ? 1 : 0;
    // "By said lot 100" gives the lot's number, or a length.
    const isLed = rolesOf(items[i - 2]).has("along") || rolesOf(items[i - 2]).has("corner");
    walk.isMeasured ||= /^\p{Ll}/u.test(before?.text ?? "") && !isLed && !walk.isList;
  } else if (place === "open") readBareLength(walk, item, next);
  else if (!isCount(item, before, next) && !(ownLength(walk) && YEAR.test(item.text))) walk.strays++;
}

const YEAR = /^(?:1[5-9]|20)\d\d$/;

/** "Two white oaks", "Five Corners Road", "the plan of 1899", "half way". */
function isCount(item: Item & { kind: "number" }, before: Item | undefined, next: Item | undefined): boolean {
  if (rolesOf(next).has("mark") || (isCapital(item) && isName(next) && isCapital(next!))) return true;
  if (/^d$/i.test(next?.text ?? "") || before?.end === item.at) return true; // a 60d nail, a post marked S.P.1
  if (YEAR.test(item.text)) return /^(?:of|in|dated|year)$/i.test(before?.text ?? "");
  return item.value < 1 && /^(?:way|section|corner|post|line)\b/i.test(next?.text ?? "");
}

/** Figures without a unit are in the one that the project types. */
function readBareLength(walk: Walk, item: Item & { kind: "number" }, next: Item | undefined): void {
  const isMark = rolesOf(next).has("mark");
  if (ownLength(walk)) {
    if (isMark) walk.place = "corner";
    else walk.strays++;
  } else if (isName(next) && !isMark) {
    walk.fault ??= { of: "length", error: `unknown unit "${next!.text.toLowerCase()}"` };
  } else {
    const isAbout = false;
    walk.lengths.push({ of: "call", parts: [{ value: item.value, unit: null }], isAbout, at: item.at, end: item.end });
  }
}

function readAngle(walk: Walk, i: number): void {
  const isCurves = rolesOf(walk.items[i + 1]).has("curve");
  if (walk.label !== "angle" && !isCurves && walk.place !== "lot") walk.strays++;
  walk.label = null;
}

function readSign(walk: Walk, item: Item, i: number): void {
  walk.isPassing &&= item.text !== ",";
  walk.isNumbered ||= walk.isList && item.text === ",";
  if (isPause(item) || item.text === "-" || walk.place === "lot") return;
  const isOwners = item.text === "'" && /s$/i.test(walk.items[i - 1]?.text ?? ""); // "the Howes' land"
  if (walk.place === "open") sayUnknown(walk, i);
  else if (/^['’′"”″]$/.test(item.text) && !isOwners) walk.strays++;
}
