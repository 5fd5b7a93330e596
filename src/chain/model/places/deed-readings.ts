/**
 * Where the agent's readings of deeds put their land. The agent's command line switches them on for one chain; in the page
 * there are none, and a deed's words speak for themselves.
 */
import { isRecord } from "../../../base";
import { READINGS_TOOL_FILE } from "../../agentwords";
import { host, ownFolder } from "../../host";
import type { ChainDoc, Fields, LandPlace } from "../../types";
import { list } from "../text";
import { skillGaps } from "../words/gap-tool";
import { isDirection } from "./directions";
import { streetIn } from "./street-names";

/** The agent's readings tool, a script beside the chain's own code. */
export interface ReadingsTool {
  readingsOn(options: Fields): boolean;
  readingsContext(file: string, options: Fields): unknown;
  loadReading(context: unknown, words: readonly unknown[]): Fields | null;
  quoteStands(words: readonly unknown[], quote: unknown): boolean;
}

interface Source {
  file: string;
  options: Fields;
  tool: ReadingsTool;
  context: unknown;
  /** By event id, so that each deed is read once; null where it has no reading. */
  places: Map<string, LandPlace | null>;
}

let source: Source | null = null;

/** Switches the readings off, and on again for one chain's file where the agent has them. */
export function useDeedReadings(file?: string | null, options: Fields = {}): void {
  source = null;
  const machine = host();
  const folder = ownFolder();
  if (!file || !machine || !folder) return;
  try {
    const tool = machine.load(machine.path.join(folder, READINGS_TOOL_FILE)) as unknown as ReadingsTool;
    if (!tool.readingsOn(options)) return;
    source = { file, options, tool, context: tool.readingsContext(file, options), places: new Map() };
  } catch {
    // Without the tool, deeds are read from their words.
  }
}

export function landRead(doc: ChainDoc | null | undefined, eventId: string): LandPlace | null {
  if (!source || !doc || !eventId) return null;
  let place = source.places.get(eventId);
  if (place === undefined) source.places.set(eventId, (place = readLand(source, doc, eventId)));
  return place;
}

function readLand({ file, options, tool, context }: Source, doc: ChainDoc, eventId: string): LandPlace | null {
  try {
    const words = skillGaps()!.ownWords!(file, doc, [eventId], options);
    const reading = tool.loadReading(context, words);
    return reading ? placeOf(reading, (quote) => tool.quoteStands(words, quote)) : null;
  } catch {
    return null; // This deed is read from its words.
  }
}

/** A side counts only where the deed's own pages hold the words quoted for it. */
function placeOf({ place }: Fields, stands: (quote: unknown) => boolean): LandPlace {
  const land: LandPlace = { sides: new Map(), streets: new Set(), names: new Map() };
  for (const item of list(isRecord(place) ? place.streets : null)) {
    const street = isRecord(item) && typeof item.street === "string" ? streetIn(item.street) : null;
    if (!isRecord(item) || !street) continue;
    land.streets.add(street.key);
    if (!land.names.has(street.key)) land.names.set(street.key, street.name);
    if (isDirection(item.side) && !land.sides.has(street.key) && stands(item.quote)) {
      land.sides.set(street.key, item.side);
    }
  }
  return land;
}
