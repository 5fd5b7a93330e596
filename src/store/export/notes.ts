/** A note goes line by line, and only the lines that the owner ticked: it may hold what was never meant for a client. */
import { Chain, noteKey } from "../../chain";
import { isRecord, type Json } from "../project/json";
import type { NoteLine } from "../types";
import { noteRisk } from "./risk";
import type { Scrub } from "./scrub";

/** Where the record being exported stands. */
export interface Place {
  place: string;
  /** The same in words for the owner. */
  where: string;
  /** The deed that the record is in. */
  event?: string;
}

export interface NoteContext {
  scrub: Scrub;
  /** The ids of the lines that go; null lets every line go. */
  keepNotes: ReadonlySet<string> | null;
  notes: NoteLine[];
  noteIds: Set<string>;
  notesLeft: number;
  at: Place | null;
  /** The user's own lines, by the firm's record. A chain's "user" alone proves nothing: others write the chain too. */
  mine: ReadonlySet<string>;
  others: readonly string[];
}

/** The lines of a record's notes that go, by their keys as written: the writers' record is made again for them. */
export type Rekeyed = Map<string, { key: string; isUsers: boolean }>;

/** A wider key, which no other line is likely to share: 64-bit FNV-1a over the same units. */
export function noteHash(line: string): string {
  const text = line.trim();
  let [high, low] = [0xcbf29ce4, 0x84222325];
  for (let at = 0; at < text.length; at++) {
    low = (low ^ text.charCodeAt(at)) >>> 0;
    // Times 2^40 + 435, in halves that a number holds exactly.
    const product = low * 435;
    high = (high * 435 + Math.floor(product / 2 ** 32) + low * 256) % 2 ** 32;
    low = product % 2 ** 32;
  }
  return [high, low].map((half) => half.toString(16).padStart(8, "0")).join("");
}

/** A note as it goes, or undefined when none of its lines does. Each line is listed for the owner. */
export function keptLines(
  text: string,
  field: string,
  record: Json,
  context: NoteContext,
  rekey: Rekeyed,
): string | undefined {
  const { scrub, keepNotes, mine, others } = context;
  const { place, where, event } = context.at ?? { place: "chain", where: "" };
  const written = text.split("\n");
  // A key's block runs over several lines, so the note is scrubbed whole.
  const exported = scrub(text).split("\n");
  const isPaired = written.length === exported.length;
  const kept: string[] = [];
  exported.forEach((line, at) => {
    if (!line.trim()) return;
    const raw = isPaired ? written[at]! : null;
    const key = noteKey(raw ?? line);
    const id = `${place}|${field}|${key}`;
    const hasWriter = field === "notes" && raw !== null;
    const isUsers = hasWriter && event !== undefined && mine.size > 0 && mine.has(`${event}|${key}|${noteHash(raw)}`);
    if (!context.noteIds.has(id)) {
      context.noteIds.add(id);
      const claimed: unknown = hasWriter && isRecord(record.note_by) ? record.note_by[key] : null;
      const by = isUsers ? "user" : typeof claimed === "string" && claimed !== "user" ? scrub(claimed) : undefined;
      const risk = noteRisk(raw, line, others);
      context.notes.push({
        id,
        text: line.trim(),
        where,
        key,
        ...(by && { by }),
        ...(risk && { risk }),
        ...(event !== undefined && { event }),
      });
    }
    if (keepNotes && !keepNotes.has(id)) {
      context.notesLeft++;
      return;
    }
    kept.push(line);
    if (hasWriter) rekey.set(key, { key: noteKey(line), isUsers });
  });
  return kept.length > 0 ? kept.join("\n") : undefined;
}

/** The writers of the lines that go, under the lines' keys as they go; null when no writer is known. */
export function writersOf(walked: unknown, rekey: Rekeyed): Json | null {
  const claimed = new Map(isRecord(walked) ? Object.entries(walked) : []);
  const writers: Json = {};
  for (const [old, { key, isUsers }] of rekey) {
    const by = claimed.get(old);
    if (isUsers) writers[key] = "user";
    else if (by !== undefined && by !== "user") writers[key] = by;
  }
  return Object.keys(writers).length > 0 ? writers : null;
}

/** Which kind of record stands at a place of its own. */
export type PlaceKind = "chain" | "map" | "event" | "line" | "search" | "layer" | "lot";

const PLACES: Readonly<Record<PlaceKind, (record: Json, around: Place | null) => Place>> = {
  chain: () => ({ place: "chain", where: "The chain of title" }),
  map: () => ({ place: "map", where: "The map" }),
  event: (deed) => ({ place: `event:${deed.id}`, where: deedWords(deed), event: String(deed.id) }),
  line: ({ id, name }) => ({ place: `line:${id}`, where: Chain.lotTitle(clip(name || id, 40)) }),
  search: ({ id, about }) => ({ place: `search:${id}`, where: about ? `Search of ${clip(about, 40)}` : "Search" }),
  layer: ({ id, name }) => ({ place: `layer:${id}`, where: `Map layer ${clip(name || id, 40)}` }),
  lot({ label, line }, around) {
    const where = ["Lot outline", label && clip(label, 40), around?.where && `(${around.where})`].filter(Boolean);
    return { place: `${around?.place ?? "map"}/lot:${line}`, where: where.join(" ") };
  },
};

export const noteAt = (record: Json, kind: PlaceKind | undefined, around: Place | null): Place | null =>
  kind ? PLACES[kind](record, around) : around;

function deedWords({ kind, date, instrument, grantor, grantee }: Json): string {
  const { book, page } = isRecord(instrument) ? instrument : {};
  const recorded = book && page ? `Book ${clip(book, 12)}, Page ${clip(page, 12)}` : "";
  const deed = [clip(kind, 30) || "Deed", clip(date, 20), recorded].filter(Boolean).join(", ");
  const parties = [clip(grantor, 40), clip(grantee, 40)].filter(Boolean).join(" to ");
  return parties ? `${deed}: ${parties}` : deed;
}

function clip(value: unknown, length: number): string {
  const text = String(value ?? "")
    .replace(/\s+/g, " ")
    .trim();
  return text.length > length ? `${text.slice(0, length - 1)}…` : text;
}
