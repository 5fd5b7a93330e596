/** What a deed's card says: everything the chain holds about the deed. */
import { h, listOf } from "../../base";
import { Chain } from "../../chain";
import type { ChainGraph, DeedRow, EventNode, Instrument, SideNote } from "../../chain/types";
import { whyOf } from "./words";

export type Entry = [term: string, value: string | string[], isText?: "text"];

const READING = "Reading the deed…";

export const cardLines = (...deed: Parameters<typeof cardEntries>): HTMLElement[] =>
  cardEntries(...deed).flatMap(entryLine);

function entryLine([term, value, isText]: Entry): HTMLElement[] {
  const items = [value].flat();
  const kind = isText ? `tf-text${items[0] === READING ? " tf-deed-words" : ""}` : null;
  const tabindex = items[0] === READING ? 0 : null; // it scrolls, so the keyboard must reach it
  return [
    h("dt", { class: isText && "tf-text-term", text: term }),
    h("dd", { class: kind, tabindex, text: items.join("\n") }),
  ];
}

export const headingOf = ({ src }: EventNode, row: DeedRow | undefined) =>
  [src.instrument?.type || row?.label || src.kind || "Deed", row?.ref].filter(Boolean).join(" · ");

/** Every entry that has something to say. */
export function cardEntries(
  graph: ChainGraph,
  event: EventNode,
  row: DeedRow | undefined,
  readsWords: boolean,
): Entry[] {
  const { src } = event;
  const instrument: Instrument = src.instrument ?? {};
  const shown = (field: "date" | "signed" | "recorded") => Chain.usDate(Chain.dateText(src, field));
  const text = (value: unknown) => (typeof value === "string" || typeof value === "number" ? String(value) : "");
  const entries: Entry[] = [
    ["Signed", shown("signed")],
    [shown("signed") ? "Date" : "Date (signed or effective)", instrument.signed ? "" : shown("date")],
    ["Recorded", shown("recorded")],
    ["Book and page", bookAndPage(instrument)],
    ["Number", text(instrument.number || src.number)],
    ["Registry", text(instrument.registry || src.registry)],
    ["Docket", text(src.docket || instrument.docket)],
    ["Grantor", text(src.grantor)],
    ["Grantee", text(src.grantee)],
    ["Shares", (row?.shares ?? []).map(({ name, share }) => `${name}: ${share}`)],
    ["Share conveyed", row?.share ? shareConveyed(row.share, src.interest) : ""],
    ["To be settled", row?.asks ?? ""],
    ["Why the grantor differs", text(src.grantor_note) || (row?.mismatch ? sentence(whyOf(row.mismatch)) : "")],
    ["Status", text(src.status) || "unreviewed"],
    ["Lot", row ? Chain.lotTitle(graph.lines.get(event.line)?.name || event.line) : ""],
    ["Description", readsWords ? READING : "", "text"],
    [readsWords ? "Summary" : "Description", text(src.description), "text"],
    ["Notes", text(src.notes), "text"],
    ["Drawings", drawings(src.drawings), "text"],
    ["Side notes", graph.asides.filter(({ about }) => about === event.id).map(sideNote), "text"],
    ["Sources", [...listOf(src.sources), src.source].map(sourceText).filter(Boolean)],
    ["Documents", documents(src.documents)],
  ];
  return entries.filter(([, value]) => value.length > 0);
}

const sentence = (words: string) => words.charAt(0).toUpperCase() + words.slice(1);
const bookAndPage = ({ book, page }: Instrument) => (book && page ? `Book ${book}, Page ${page}` : "");

function shareConveyed(share: string, interest: unknown): string {
  if (share === "all") return "The whole lot";
  const holder = (interest as { holder?: string } | undefined)?.holder;
  return `An undivided ${share} share${holder ? ` (${holder}'s)` : ""}`;
}

function drawings(value: unknown): string[] {
  return listOf(value).flatMap((entry) => {
    const { page, grade, shows, disagrees } = (entry ?? {}) as Record<string, unknown>;
    if (!Array.isArray(shows)) return [];
    const texts = shows.map((show: { text?: string }) => show?.text).filter(Boolean);
    const against = listOf(disagrees).join("; ");
    return [
      `${page ? `Page ${page}` : "Drawing"} (${grade || "rough"}): ${texts.join("; ")}`,
      ...(against ? [`Disagrees with the words: ${against}`] : []),
    ];
  });
}

function sideNote({ instrument = {}, date, why }: SideNote): string {
  const what = [instrument.type || "Instrument", bookAndPage(instrument), Chain.usDate(date)];
  return `${what.filter(Boolean).join(" · ")}${why ? `: ${why}` : ""}`;
}

function sourceText(source: unknown): string {
  if (typeof source === "string") return source;
  const { label, url, note } = (source ?? {}) as Record<string, string | undefined>;
  return label || url || note || "";
}

function documents(value: unknown): string[] {
  const names = listOf(value).map((entry) => {
    const { label, file, path } = (entry ?? {}) as Record<string, string | undefined>;
    return label || file || path || "";
  });
  return names.length > 0 ? names.filter(Boolean) : ["None attached yet"];
}
