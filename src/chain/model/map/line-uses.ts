/** What still names a lot: only one that nothing names can be removed. */
import { counted, isRecord } from "../../../base";
import type { ChainDoc, Fields, MapDoc } from "../../types";
import { TARGET_KINDS } from "../document";
import { FIELDS } from "../record-fields";
import { isOneOf, list, listingText, records, textOf } from "../text";
import { lotLayers } from "./lot-layers";

type Known = keyof typeof FIELDS;

/** Known too. A lot named within one stays as well, but not for being a newer version's. */
const OTHER_FIELDS: readonly string[] = ["at", "sides", "tie", "draw", "note_by", "watermarked"];

/** Why a lot isn't empty, in words; none when nothing names it. */
export function lineUses(doc: ChainDoc, lineId: string, deedmap?: MapDoc | null, mapName?: string): string[] {
  if (!isRecord(doc)) return [];
  const events = records(doc.events);
  const isDeedToo = events.some(({ id }) => id === lineId);
  const unknown = (record: unknown, known: Known, where: string) =>
    unknownFields(record, known, lineId, isDeedToo).map((field) => {
      const newer = OTHER_FIELDS.includes(field) ? "" : ", a field this version of Corvane doesn't know,";
      return `${where}'s "${field}"${newer} names it`;
    });
  return [
    ...unknown(doc, "chain", "the chain"),
    ...ownInstruments(events, lineId),
    ...records(doc.asides)
      .filter(({ about }) => about === lineId)
      .map(({ id }) => `side note ${textOf(id)} is about it`),
    ...records(doc.current_listings).flatMap((listing) => {
      const where = `current listing ${textOf(listing.id)}`;
      return [
        ...(listingText(listing.line) === lineId ? [`${where} is about it`] : []),
        ...unknown(listing, "listing", where),
      ];
    }),
    ...records(doc.lines)
      .filter(({ id }) => id !== lineId)
      .flatMap((line) => [
        ...(line.from === lineId ? [`line ${textOf(line.id)} splits from it`] : []),
        ...unknown(line, "line", `line ${textOf(line.id)}`),
        ...unknown(line.ended, "ended", `line ${textOf(line.id)}'s end`),
      ]),
    ...events.flatMap((event) => {
      const where = `instrument ${textOf(event.id)}`;
      return [
        ...(list(event.merges).includes(lineId) ? [`${where} merges it`] : []),
        ...unknown(event, "event", where),
        ...list(event.documents).flatMap((entry, at) => documentUses(entry, `${where} document ${at + 1}`)),
      ];
    }),
    ...mapUses(deedmap, lineId, mapName),
  ];

  function documentUses(entry: unknown, where: string): string[] {
    const annotations = isRecord(entry) ? records(entry.annotations) : [];
    return [
      ...unknown(entry, "document", where),
      ...annotations.flatMap((annotation) => {
        const own = `${where} annotation ${textOf(annotation.id)}`;
        return [
          ...unknown(annotation, "annotation", own),
          ...unknown(annotation.target, "target", `${own}'s target`),
          ...targetUses(annotation, lineId, own),
        ];
      }),
    ];
  }
}

/**
 * An instrument is called after its lot and its count: lot 7-1's first is 7-11, which may be a lot as well. These fields
 * name instruments, by themselves or in the field given, so there such a text is no lot.
 */
const NAMES_DEEDS: Partial<Record<Known, Partial<Record<string, string>>>> = {
  line: { at: "at", tie: "event" },
  event: { draw: "same_as" },
};

function unknownFields(record: unknown, known: Known, lineId: string, isDeedToo: boolean): string[] {
  if (!isRecord(record)) return [];
  return Object.keys(record).filter((field) => {
    if (isOneOf(FIELDS[known], field)) return false;
    const namesDeed = isDeedToo ? NAMES_DEEDS[known]?.[field] : undefined;
    return holds({ [field]: record[field] }, lineId, namesDeed);
  });
}

/** Whether a value is the text or holds it at any depth, but for fields called `except`. */
function holds(value: unknown, text: string, except: string | undefined): boolean {
  const open = [value];
  while (open.length > 0) {
    const next = open.pop();
    if (next === text) return true;
    if (typeof next !== "object" || next === null) continue;
    for (const [key, inner] of Object.entries(next)) if (key !== except) open.push(inner);
  }
  return false;
}

function ownInstruments(events: readonly Fields[], lineId: string): string[] {
  const own = events.filter(({ line }) => line === lineId).map(({ id }) => textOf(id));
  if (own.length === 0) return [];
  const ids = own.slice(0, 5).join(", ") + (own.length > 5 ? "…" : "");
  return [`it has ${counted(own.length, "instrument")} (${ids})`];
}

function targetUses(annotation: Fields, lineId: string, where: string): string[] {
  const { target } = annotation;
  if (!isRecord(target) || !list(target.ids).includes(lineId)) return [];
  if (target.kind === "parcel") return [`${where} links its words to it`];
  if (isOneOf(TARGET_KINDS, target.kind)) return [];
  return [`${where}, of a kind this version of Corvane doesn't know ("${textOf(target.kind)}"), names it`];
}

function mapUses(deedmap: MapDoc | null | undefined, lineId: string, mapName: string | undefined): string[] {
  const map = mapName || textOf(deedmap?.title) || "DeedMap";
  return lotLayers(deedmap)
    .filter((layer) => records(layer.lots).some(({ line }) => line === lineId))
    .map(({ name }) => `the map "${map}" still draws it${name ? ` (layer "${textOf(name)}")` : ""}`);
}
