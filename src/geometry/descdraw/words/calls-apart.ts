import { treeAt } from "./beside-corner";
import { feet } from "./call-length";
import { type Item, itemsOf } from "./items";
import { isAway, isName, rolesOf, says } from "./walk";

/** What a line holds: a call, where the lot begins, or the trees around a corner. */
export interface Stretch {
  text: string;
  tells: "call" | "start" | "trees";
}

type Way = Item & { kind: "way" };

interface Walk {
  items: readonly Item[];
  /** Where stretches begin, by their first item. */
  starts: { at: number; tells: Stretch["tells"] }[];
  /** Where the words begin behind the last call's length, or behind "beginning at". Before that no other call can begin. */
  behind: number | null;
  /** The directions since then, one of which may be the next call's way. */
  ways: number[];
  /** The last call. */
  course: { az: number; ft: number; length: Item } | null;
}

/**
 * Old deeds set their calls one behind the other: "N 10 E 60 poles to a pine | N 20 E 80 poles & | S 70 E 12 poles". Another call begins
 * where a way has a length behind it, and the call before has both. From where that can't be told, the line stays whole, and is refused.
 */
export function callsApart(line: string): Stretch[] {
  const items = itemsOf(line);
  const isCurved = items.some((item) => CURVED.some((role) => rolesOf(item).has(role)));
  const behind = rolesOf(items[0]).has("ofCorner") && says(items[1], /^(?:at|from|on|in|by)$/i) ? 2 : null;
  const walk: Walk = { items, starts: [{ at: 0, tells: "call" }], behind, ways: [], course: null };
  let i: number | null = isCurved ? null : (behind ?? 0);
  while (i !== null && i < items.length) i = step(walk, i);
  const isMeasured = items.slice(walk.behind ?? 0).some(isMeasure);
  while (isMeasured && walk.starts.at(-1)!.tells === "trees") walk.starts.pop(); // what stands behind them may be a side
  const runs = items.findIndex((item, at) => at > 2 && says(item, RUNS) && isJoint(items[at - 1]));
  // "Beginning at a stake | and running with the creek to the mouth of the branch"
  const isSide = isCurved || items.slice(runs).some((item) => isMeasure(item) || rolesOf(item).has("corner"));
  if (behind !== null && walk.starts.length === 1 && runs > 0 && isSide)
    walk.starts = [
      { at: 0, tells: "start" },
      { at: runs, tells: "call" },
    ];
  return walk.starts.map(({ at, tells }, n) => {
    const next = walk.starts[n + 1]?.at;
    return { text: line.slice(items[at]?.at ?? 0, next && items[beforeJoint(items, next) - 1]!.end), tells };
  });
}

const isMeasure = ({ kind }: Item): boolean => kind !== "word" && kind !== "sign";

/** A curve has more lengths than its own, and a way that isn't the call's. */
const CURVED = ["curve", "curvesStart", "chord", "radius"] as const;

/** Takes what stands at `i`, and tells what comes next. Nothing where nobody can tell how the line goes on. */
function step(walk: Walk, i: number): number | null {
  const { items, behind, course } = walk;
  const item = items[i]!;
  if (item.text === "(") return items.findIndex((one, at) => at > i && one.text === ")") + 1 || null;
  const isList = walk.starts.at(-1)!.tells === "trees";
  const trees = behind === null ? null : treeAt(items, i, { sides: course?.length, isList });
  if (trees) {
    if (!trees.isSure) return null;
    if (!course) walk.starts[0]!.tells = "start";
    walk.starts.push({ at: i, tells: "trees" });
    Object.assign(walk, { behind: trees.end, ways: [] });
    return trees.end;
  }
  if (behind !== null && rolesOf(item).has("witness")) return null; // "from which point"
  const led = behind === null ? null : ledSide(walk, i);
  if (led) {
    if (!led.isSure || isList) return null;
    if (!course) walk.starts[0]!.tells = "start";
    walk.starts.push({ at: i, tells: "call" });
    Object.assign(walk, { behind: led.end, ways: [] });
    return led.end;
  }
  if (item.kind === "way" && isWay(walk, i)) {
    const before = rolesOf(i === behind ? undefined : wordBefore(items, i));
    if (behind !== null && (before.has("bears") || before.has("away")) && !says(items[i - 1], /^off$/i)) return null; // it can be something else's
    walk.ways.push(i);
  }
  return !isCallsLength(items, i) || takeLength(walk, i) ? i + 1 : null;
}

/**
 * "… to the creek, | down the same to a sycamore": behind a corner, a side that no bearing or length tells. It isn't sure in "… to a stake,
 * by the road to the mill", which may only say where the stake is.
 */
function ledSide({ items, behind, course }: Walk, i: number): { end: number; isSure: boolean } | null {
  const isClose = says(items[i], /^(?:down|up|with|binding|following|around)$/i);
  if (!isClose && !says(items[i], /^(?:by|along|on)$/i)) return null;
  if (course && !items.slice(behind!, i).some((item) => rolesOf(item).has("corner"))) return null;
  if (!isClose && !isAnd(items[i - 1]) && !says(items[i - 1], /^[,:]$/)) return null; // "to a stake on the road to the mill"
  const to = items.findIndex((item, at) => at > i && (item.kind !== "word" || rolesOf(item).has("corner")));
  if (!says(items[to], /^(?:to|unto|until|till)$/i) || says(items[to - 1], /^(?:leading|belonging|corner|next)$/i))
    return null;
  const end = to + (says(items[to + 1], /^(?:an?|the|said|his|their)$/i) ? 2 : 1);
  const isCorner = ["mark", "ofCorner", "owner"].some((role) => rolesOf(items[end]).has(role as "mark")); // "to the first station"
  if (!isCorner && end === to + 1) return null; // "by the road to Acton"
  return { end, isSure: isCorner || isClose };
}

/** Whether the line can be followed behind this length. */
function takeLength(walk: Walk, i: number): boolean {
  const { items, behind, ways, course } = walk;
  if (!ways.length) return takeLost(walk, i) || (behind !== null && rolesOf(items[i - 1]).has("whole")); // "crossing a creek, in all | 40 poles"
  const way = theWay(items, ways);
  if (way === null || (!course && tellsWhere(walk, i))) return false;
  const found = { az: (items[way] as Way).az, ft: feetOf(items[i]!), length: items[i]! };
  if (behind !== null) {
    const isOfMark = !course && rolesOf(items[way - 1]).has("mark") && (items[way] as Way).given === "word";
    const start = isOfMark ? null : leadTo(items, way, behind); // "beginning at a poplar North 20 rods"
    const isBehindTrees = walk.starts.at(-1)!.tells === "trees";
    if (isBehindTrees && (start === null || beforeJoint(items, start) > behind)) return false; // "…, then by the creek to a stone, N 10 E 9 poles"
    if (start === null && course) return false;
    if (course && (isAgain(course, found, items.slice(behind, start! + 1)) || isBarePair(items, course.az, found.az)))
      return false;
    if (start !== null) {
      if (!course) walk.starts[0]!.tells = "start";
      walk.starts.push({ at: start, tells: "call" });
    }
  }
  Object.assign(walk, { behind: i + 1, ways: [], course: found });
  return true;
}

/**
 * "Beginning at a stake | and running with the road 40 rods to a pin": whoever reads it alone finds that the first side lacks its way. "…
 * on the road, 40 rods with it from the mill" only tells of the corner.
 */
function takeLost(walk: Walk, i: number): boolean {
  const { items, behind, course } = walk;
  const next = items[i + 1];
  const isOfThing =
    says(items[i - 1], /^(?:of|x)$/i) ||
    /^(?:way|length)$/.test(next?.kind ?? "") ||
    says(next, /^(?:right|left|in)$/i);
  if (course || behind === null || isOfThing || tellsWhere(walk, i)) return false;
  const isLead = (item: Item, at: number) =>
    at >= behind && (says(item, RUNS) || (isJoint(items[at - 1]) && !isName(item)));
  const start = items.findIndex((item, at) => at < i && isLead(item, at));
  walk.starts[0]!.tells = "start";
  walk.starts.push({ at: behindJoint(items, start < 0 ? i : start), tells: "call" });
  Object.assign(walk, { behind: i + 1, course: { az: Number.NaN, ft: feetOf(items[i]!), length: items[i] } });
  return true;
}
const isJoint = (item: Item | undefined): boolean => isAnd(item) || says(item, /^,$/);

const feetOf = (item: Item): number =>
  item.kind === "length" ? feet(item.length.parts) : item.kind === "number" ? item.value : 0;

/** "Beginning at a pin N 89 W 1250 feet | along the section line and S 1 W 33 feet from the corner" */
const tellsWhere = ({ items, behind }: Walk, i: number): boolean =>
  behind !== null &&
  says(
    items.slice(i + 1).find((item) => rolesOf(item).has("corner") || says(item, /^from$/i)),
    /^from$/i,
  );

/**
 * "N 45 E 100 feet measured, N 44 E 99 feet by deed" is one course told twice, but not "… to a stake, N 44 E 99 feet" or "…, running N 44
 * E 99 feet". `between`: the words up to the second.
 */
const isAgain = (
  before: { az: number; ft: number },
  { az, ft }: { az: number; ft: number },
  between: readonly Item[],
): boolean =>
  Math.abs(az - before.az) < 3 &&
  Math.abs(ft - before.ft) < ft / 10 &&
  !between.some((item) => isAnd(item) || says(item, RUNS) || rolesOf(item).has("corner"));

/** "N 10 E 5 poles N 25 E 8 poles", and no word more, may correct itself. */
const isBarePair = (items: readonly Item[], one: number, other: number): boolean =>
  items.length < 5 && Math.abs(one - other) < 45;

const RUNS = /^(?:runn?ing|runs?|going|goes|extend(?:s|ing)|then)$/i;

/** A length that can be a call's: no road's width, and not how far something is, or where the call passes it. */
function isCallsLength(items: readonly Item[], i: number): boolean {
  const [before, item, next] = [items[i - 1], items[i]!, items[i + 1]];
  if (item.kind === "number") return before?.kind === "way" && !before.isSide && before.given === "figures"; // "N 45 E 100"
  if (item.kind !== "length" || says(before, /^at$/i) || (before?.kind === "way" && before.isSide)) return false;
  const isThings = item.length.isShortForm && isName(next) && before?.kind !== "way"; // "a 5/8 inch rod"
  return !isThings && !rolesOf(next).has("size") && !says(next, /^(?:of|x)$/i) && !isAway(items, i + 1);
}

/** Whether a direction can be a call's way, and isn't a side of the land, a letter on a stone or only somebody's name. */
function isWay({ items }: Walk, i: number): boolean {
  const [before, item, next] = [items[i - 1], items[i]!, items[i + 1]];
  if (item.kind !== "way" || item.isSide) return false;
  if (before?.kind === "length" && says(next, /^from$/i)) return false; // "40 feet N 20 E from the barn"
  if (item.given === "figures" || item.given === "point") return true;
  if (says(before, /^(?:marked|mkd|of|by|with|to|adjoining)$/i)) return false; // "marked W", "by West, 20 rods"
  const goesOn = next?.kind === "length" || rolesOf(next).has("along") || rolesOf(next).has("pass");
  if ((says(before, /^&$/) || before?.kind === "way") && !goesOn) return false; // "Howe & West, 20 rods", "E. North and others"
  if (before?.kind === "number" && !rolesOf(items[i - 2]).has("numbered")) return false; // "M 10 E", but not "Lot 4 East"
  return !(isName(next) && !rolesOf(next).has("mark")) && !rolesOf(next).has("thing"); // "N. Howe", "North Street"
}

/** The one of some directions that is the way; nothing where two can be. Figures go before words, which may be names. */
function theWay(items: readonly Item[], ways: readonly number[]): number | null {
  const given = (how: Way["given"]) => ways.filter((way) => (items[way] as Way).given === how);
  const [figures, points] = [given("figures"), given("point")];
  const sure = figures.length ? figures : points;
  if (sure.length) return sure.length === 1 ? sure[0]! : null;
  return ways.find((way) => !isName(wordBefore(items, way))) ?? ways.at(-1)!;
}

/**
 * Where the words begin that lead to a call's way: "… to a pine | by land of Howe N 20 E". Nothing where the way may only be the end of
 * a name: "… corner to John West 20 rods".
 */
function leadTo(items: readonly Item[], way: number, from: number): number | null {
  let at = way;
  while (at > from && (isAnd(items[at - 1]) || says(items[at - 1], /^,$/) || says(items[at - 1], RUNS))) at--;
  const first = at;
  while (at > from && !says(items[at - 1], LEADS) && isOfName(items[at - 1]!)) at--;
  if (at > from && says(items[at - 1], LEADS)) {
    while (at > from && says(items[at - 1], LEADS)) at--;
    return behindJoint(items, at);
  }
  const [before, { given }] = [wordBefore(items, way), items[way] as Way];
  const isUnclear = given === "word" ? isSurname(before) : given === "general" && isName(before); // "tnence northerly"
  return isUnclear ? null : behindJoint(items, first);
}
const LEADS =
  /^(?:by|with|along|alg|on|upon|adjoining|joining|bounding|binding|bordering|abutting|butting|then|runn?ing|runs?|going|extending)$/i;

const isSurname = (item: Item | undefined): boolean =>
  isName(item) &&
  says(item, /^\p{Lu}/u) &&
  !["mark", "side", "thing"].some((role) => rolesOf(item).has(role as "mark"));

/** "The land now or formerly of J. E. West's heirs" */
const isOfName = (item: Item): boolean =>
  item.kind === "way" ||
  item.kind === "number" ||
  says(item, /^(?:\.|'|&)$/) ||
  (item.kind === "word" &&
    !["mark", "corner"].some((role) => rolesOf(item).has(role as "mark")) &&
    !says(item, /^(?:in|at|near|from)$/i));

/** "To a white oak, | off S 18 E 166 poles" runs on as well. */
const isAnd = (item: Item | undefined): boolean => says(item, /^(?:and|&|off)$/i);

/** An abbreviation's full stop doesn't count. */
const wordBefore = (items: readonly Item[], i: number): Item | undefined =>
  items[says(items[i - 1], /^\.$/) ? i - 2 : i - 1];

/** "20 poles | & N 10 E": the joint belongs to neither call. */
function behindJoint(items: readonly Item[], i: number): number {
  let at = i;
  while (says(items[at], /^[,:;.]$/) || isAnd(items[at])) at++;
  return at;
}

function beforeJoint(items: readonly Item[], i: number): number {
  let at = i;
  while (at > 1 && (says(items[at - 1], /^[,:;.]$/) || isAnd(items[at - 1]))) at--;
  return at;
}
