/** Hints for the map from the deeds' words: how surely a line is drawn, and which deeds' calls aren't linked yet. */
import type {
  CertaintyHint,
  ChainDoc,
  ChainGraph,
  Evidence,
  Fields,
  MapDoc,
  PartialLinkHint,
  Wording,
} from "../../types";
import { addTo } from "../groups";
import { records, textOf } from "../text";
import { evidenceReader, targetedWords } from "./annotations";
import { jobLots } from "./lot-layers";

/** How a line is drawn when its best words are this definite. */
const drawnFor = (certainty: string) => (certainty === "direct" ? "certain" : certainty);

const FIXED_ALONG =
  /\b(?:by|along|with|following|on|upon)\s+(?:[\w'’.-]+\s+){0,7}?(?:street|st|road|rd|way|lane|ln|avenue|ave|highway|turnpike|drive|wall|fence|hedge|railroad|railway|sideline|side line|line of (?:said )?(?:land|lot)|(?:lot|town|county|boundary|division|dividing|partition) line|line (?:now or )?formerly of)\b/i;
const EXACT_DISTANCE =
  /(?:\b\d[\d,]*(?:\.\d+)?|\b(?:one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|thirteen|fourteen|fifteen|sixteen|seventeen|eighteen|nineteen|twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety|hundred|thousand))\)?\s*(?:feet|foot|ft|rods?|chains?|links?|poles?|perch|perches|met(?:er|re)s?)\b/i;
const NOT_EXACT = /\b(?:about|more or less|approximately|nearly|thereabouts|or so)\b/i;

const WATERS = "brook|stream|river|creek|shore|water|bank|pond|lake|cove|harbou?r|tide|channel|ocean|sea";
const MOVES = new RegExp(`\\b(?:${WATERS}|thread)\\b`, "i");
/** "Brook Road" keeps its place, whatever the brook does. */
const WATER_ROAD = new RegExp(
  `\\b(?:${WATERS})\\s+(?:street|st|road|rd|avenue|ave|way|lane|ln|drive|highway|turnpike)\\b`,
  "gi",
);

/** The fixed feature a call runs along for an exact distance, in its own words. */
export function fixedAlong(quote: unknown): string | null {
  const text = textOf(quote);
  const along = FIXED_ALONG.exec(text);
  return along && EXACT_DISTANCE.test(text) && !isLoose(text) ? along[0] : null;
}

function isLoose(quote: string): boolean {
  return NOT_EXACT.test(quote) || MOVES.test(quote.replace(WATER_ROAD, "road"));
}

/** Lines drawn more or less surely than the deeds describe them. */
export function certaintyHints(graph: ChainGraph, deedmap: MapDoc | null | undefined): CertaintyHint[] {
  const evidenceOf = evidenceReader(graph, "line");
  return jobLots(deedmap).flatMap((layer) => {
    const set = new Set(
      records(layer.monuments)
        .filter((monument) => monument.id && drawnAs(monument) === "certain")
        .map(({ id }) => textOf(id)),
    );
    return records(layer.lines)
      .filter(({ id }) => id)
      .flatMap((line) => lineHint(line, evidenceOf(textOf(line.id)), set) ?? []);
  });
}

const drawnAs = ({ certainty }: Fields) => textOf(certainty) || "certain";

function lineHint(line: Fields, { best, all }: Evidence, setMonuments: ReadonlySet<string>): CertaintyHint | null {
  const id = textOf(line.id);
  const drawn = drawnAs(line);
  if (!best) return { line: id, drawn, best: null, message: "No deed in the chain describes this line yet." };
  const hint = ({ event, annotation }: Wording, message: string) => {
    return { line: id, drawn, best: best.certainty, event, annotation, message };
  };
  const grade =
    "so grade that call direct and draw the line certain, unless the deed itself says otherwise (then say why in the line's why).";

  const fixed = all.find(({ quote }) => fixedAlong(quote));
  if (fixed && (drawn !== "certain" || fixed.certainty !== "direct")) {
    return hint(
      fixed,
      `Runs ${fixedAlong(fixed.quote)} for an exact distance (${fixed.event} ${fixed.annotation}): a line along a fixed feature with an exact distance is fixed, ${grade}`,
    );
  }

  const [from, to] = [textOf(line.from), textOf(line.to)];
  if (drawn !== "certain" && setMonuments.has(from) && setMonuments.has(to)) {
    const unsure = all.find(({ certainty }) => certainty !== "direct");
    if (unsure && !all.some(({ quote }) => isLoose(quote))) {
      return hint(
        unsure,
        `Runs between two set monuments (${from}, ${to}), and ${unsure.event} ${unsure.annotation} says nothing like "about": monuments fix a line, ${grade}`,
      );
    }
  }

  if (drawn === drawnFor(best.certainty)) return null;
  return hint(best, `Drawn ${drawn}, but its best wording (${best.event} ${best.annotation}) is ${best.certainty}.`);
}

interface LinkedDeed {
  event: string;
  parcels: Set<string>;
  /** Its monuments and lines, each with its kind. */
  calls: Set<string>;
}

/** Deeds that link far fewer of a lot's monuments and lines than another deed of the same lot. */
export function partialDeeds(doc: ChainDoc): PartialLinkHint[] {
  const deeds = records(doc.events).flatMap((event) => linkedDeed(event) ?? []);
  const byParcel = new Map<string, LinkedDeed[]>();
  for (const deed of deeds) {
    for (const parcel of deed.parcels) addTo(byParcel, parcel, deed);
  }
  // The sort is stable, so among equals the file's first deed leads.
  for (const linked of byParcel.values()) linked.sort((a, b) => b.calls.size - a.calls.size);

  return deeds.flatMap((deed) =>
    [...deed.parcels].flatMap((parcel) => {
      const fullest = byParcel.get(parcel)!.find((other) => other !== deed);
      if (!fullest || fullest.calls.size < 3 || deed.calls.size * 2 >= fullest.calls.size) return [];
      return partialHint(deed, parcel, fullest);
    }),
  );
}

function linkedDeed(event: Fields): LinkedDeed | null {
  const kind = event.kind || "deed";
  if (event.status === "missing" || (kind !== "deed" && kind !== "foreclosure")) return null;
  const deed: LinkedDeed = { event: textOf(event.id), parcels: new Set(), calls: new Set() };
  for (const { target } of targetedWords(event.documents)) {
    for (const id of target.ids) {
      if (target.kind === "parcel") deed.parcels.add(id);
      if (target.kind === "monument" || target.kind === "line") deed.calls.add(`${target.kind} ${id}`);
    }
  }
  return deed.parcels.size > 0 ? deed : null;
}

function partialHint({ event, calls }: LinkedDeed, parcel: string, most: LinkedDeed): PartialLinkHint {
  const [links, fullest] = [calls.size, most.event];
  const message = `${event} links lot ${parcel} with ${links} monument and line ${links === 1 ? "link" : "links"}; ${fullest} has ${most.calls.size}. If ${event} repeats the description, link every call (annotate --batch: ${fullest}'s list, with ${event}'s own words, pages and boxes). If it only refers to an earlier deed, leave it.`;
  return { event, parcel, links, fullest, fullest_links: most.calls.size, message };
}
