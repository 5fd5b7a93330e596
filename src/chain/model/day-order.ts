/** The order of a chain's instruments: by date, and within a day as someone put them or as they were recorded. */
import type { EventNode, EventRecord } from "../types";
import { addTo } from "./groups";
import { textOf } from "./text";

/** Which of two instruments of one date goes first: below 0, `a`; above 0, `b`; 0 where nothing tells them apart. */
export function sameDayOrder(a: EventRecord, b: EventRecord): number {
  return placeInDay(a) - placeInDay(b) || recordedOrder(a, b);
}

const AFTER_ALL_PLACED = Number.MAX_SAFE_INTEGER;

function placeInDay({ order }: EventRecord): number {
  return Number.isInteger(order) && order! >= 1 ? order! : AFTER_ALL_PLACED;
}

const isPlaced = ({ src }: EventNode) => placeInDay(src) !== AFTER_ALL_PLACED;

/** By the registry's number, else by the page. */
function recordedOrder(a: EventRecord, b: EventRecord): number {
  const [one, other] = [a.instrument ?? {}, b.instrument ?? {}];
  if (one.number && other.number && textOf(one.number) !== textOf(other.number)) {
    return naturalOrder(textOf(one.number), textOf(other.number));
  }
  if (one.book === undefined || other.book === undefined || one.book === null || other.book === null) return 0;
  if (textOf(one.book).trim() !== textOf(other.book).trim()) return 0;
  return Number.parseInt(textOf(one.page), 10) - Number.parseInt(textOf(other.page), 10) || 0;
}

let natural: Intl.Collator | null = null;

/** One for all: a comparison that makes its own takes thirty times as long. The first holds up a page that starts. */
function naturalOrder(one: string, other: string): number {
  natural ??= new Intl.Collator("en", { numeric: true });
  return natural.compare(one, other);
}

/** A chain's instruments from the oldest to the newest. */
export function inOrder(events: EventNode[]): EventNode[] {
  events.sort((a, b) => a.key - b.key || sameDayOrder(a.src, b.src) || a.fileSeq - b.fileSeq);
  if (!events.some(isPlaced)) return events;
  const days = new Map<number, EventNode[]>();
  for (const event of events) addTo(days, event.key, event);
  return [...days.values()].flatMap(withFoundLater);
}

/** Instruments found after a day was put in order stand last in it, unless their number or page gives them a place. */
function withFoundLater(day: EventNode[]): EventNode[] {
  const placed = day.filter(isPlaced);
  if (placed.length === 0) return day;
  const places = new Map(day.map((event, at) => [event, at < placed.length ? at : placeAmong(placed, event)]));
  return day.sort((a, b) => places.get(a)! - places.get(b)!);
}

/** Before the first that was recorded later, if nothing from there on was recorded earlier. */
function placeAmong(placed: readonly EventNode[], event: EventNode): number {
  const orders = placed.map(({ src }) => Math.sign(recordedOrder(src, event.src)));
  const later = orders.findIndex((order) => order > 0);
  return later < 0 || orders.lastIndexOf(-1) > later ? placed.length : later - 0.5;
}
