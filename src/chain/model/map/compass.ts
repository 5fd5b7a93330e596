/**
 * Old surveys ran by the compass, whose north is not the grid's. Where the deeds say so and no lot on the map is turned,
 * the whole drawing stands askew.
 */
import { recordOf } from "../../../base";
import type { ChainDoc, CompassHint, Fields, MapDoc } from "../../types";
import { list, records, textOf } from "../text";
import { jobLots } from "./lot-layers";

/** Places named for the compass: "Magnetic Cove Road", "Compass Point". */
const MAGNETIC_PLACE =
  /\b(?:magnetic|compass)(?:\s+(?!(?:north|south|east|west|bearings?|meridian|needle|variation|declination|courses?|survey|surveyed|and|or|the|a|an|of|in|on|at|to|by|from|along|with|as|is|are|was|were|being|then|thence)\b)[A-Za-z][\w'’]*){0,3}\s+(?:road|rd|street|st|lane|ln|way|avenue|ave|drive|dr|hill|harbou?r|point|pond|brook|stream|cove|island|lake|mountain|mtn)\b\.?/gi;
const MAGNETIC =
  /\bmagnetic(?:al)?\b|\bmag\b\.?(?=\s*(?:\d{4}|(?:bearings?|meridian)\b|\)))|\b[NSEW]\s?\(mag\b\.?|\b[NSEW]\s+mag\b\.?|\bby (?:the )?(?:compass|needle)\b|\b(?:compass|needle) bearings?\b|\bthe needle pointed\b/i;
/** A surveyor's "M.N.", which may also begin a person's name. */
const MAGNETIC_MN = /\bM\.\s?N\.(?=\s*(?:\d{4}|(?:bearings?|meridian)\b|\)))/;

/** The words by which a text gives its bearings by the compass. */
export function magneticWords(text: unknown): string | null {
  if (typeof text !== "string") return null;
  const bearings = text.replace(MAGNETIC_PLACE, " ");
  return (MAGNETIC.exec(bearings) ?? MAGNETIC_MN.exec(bearings))?.[0] ?? null;
}

export function magneticBasis(doc: ChainDoc, deedmap: MapDoc | null | undefined): CompassHint[] {
  if (!deedmap) return [];
  const layers = jobLots(deedmap);
  const drawn = layers.filter(({ monuments }) => list(monuments).length > 0);
  if (drawn.length === 0 || isTurned(deedmap, drawn)) return [];
  const found = [
    ...records(doc.events)
      .filter(({ status }) => status !== "missing")
      .map((event) => ({ event: textOf(event.id), words: firstWords(deedTexts(event)) })),
    ...layers.map((layer) => ({
      event: `the lots layer ${textOf(layer.id)}'s note`,
      words: firstWords([layer.note, recordOf(layer.tie).note]),
    })),
  ];
  return found.flatMap(({ event, words }) => (words === null ? [] : { event, words, message: hintText(event, words) }));
}

function deedTexts({ description, notes, documents }: Fields): unknown[] {
  const quotes = records(documents).flatMap(({ annotations }) => records(annotations).map(({ quote }) => quote));
  return [description, notes, ...quotes];
}

function firstWords(texts: readonly unknown[]): string | null {
  for (const text of texts) {
    const words = magneticWords(text);
    if (words !== null) return words;
  }
  return null;
}

function hintText(event: string, words: string): string {
  return `${event} gives its bearings by the compass ("${words}"), but the lots aren't turned: tie them to the tax map sheet (sheet tie), which fits the turn, or turn them by the declination of that place and year. Where the declination there and then was under half a degree, say so in the tie's note.`;
}

const MINUTE = "(?:['’′]|minutes?\\b)";
const DEGREE = "(?:°|degrees?\\b)";
/** A stated declination under half a degree, which turns nothing. */
const SMALL_DECLINATION = new RegExp(
  `declination\\b:?(?:\\s+[^\\s,.;]+){0,5}?\\s+(?:` +
    `(?:under|less\\s+than|below)\\s+(?:half\\s+a\\s+degree\\b|0?\\.5(?!\\d)|30\\s*['’′])|` +
    // "12° 0'" has a zero too, of minutes.
    `0(?:\\.[0-4]\\d*)?(?!\\d|\\.\\d|\\s*${MINUTE})(?:\\s*${DEGREE})?(?:\\s*[0-2]?\\d\\s*${MINUTE})?(?!\\s*(?:${DEGREE}|\\d)))`,
  "i",
);

function isTurned(deedmap: MapDoc, drawn: readonly Fields[]): boolean {
  const geo = recordOf(deedmap.geo);
  if (geo.method === "fit" && isTurn(geo.rotation)) return true;
  const lotsTurned = drawn.some(
    ({ placement, tie }) => isTurn(recordOf(placement).rotation) || SMALL_DECLINATION.test(textOf(recordOf(tie).note)),
  );
  return (
    lotsTurned ||
    records(deedmap.layers).some(({ type, variation }) => type === "descdraw" && /[1-9]/.test(textOf(variation)))
  );
}

const isTurn = (degrees: unknown) => typeof degrees === "number" && Math.abs(degrees) >= 0.5;
