/**
 * Dates of three precisions and their keys. A key is the fractional year at the first moment of the date's period, so
 * "1951", "1951-01" and "1951-01-01" share one: they are instruments of one day.
 */
import { isRecord } from "../../base";
import type { EventRecord, OldStyleDate, ParsedDate } from "../types";
import { instrumentOf } from "./document";
import { textOf } from "./text";

export const OS_FIELDS = ["date", "signed", "recorded"] as const;
export type DateField = (typeof OS_FIELDS)[number];

export const DAY_MS = 86_400_000;
const pad = (value: number) => String(value).padStart(2, "0");

/** Most deeds were dated, signed and recorded on one day, so that the same text comes several times in a row. */
let latest: { value: string; date: ParsedDate | null } = { value: "", date: null };

export function parseDate(value: unknown): ParsedDate | null {
  if (value === latest.value) return latest.date;
  const date = readDate(textOf(value).trim());
  if (typeof value === "string") latest = { value, date };
  return date;
}

function readDate(text: string): ParsedDate | null {
  const match = /^(\d{4})(?:-(\d\d)(?:-(\d\d))?)?$/.exec(text);
  if (!match) return null;
  const y = Number(match[1]);
  const m = match[2] === undefined ? null : Number(match[2]);
  const d = match[3] === undefined ? null : Number(match[3]);
  if (m !== null && (m < 1 || m > 12)) return null;
  if (d !== null && (d < 1 || d > daysInMonth(y, m!))) return null;
  return { y, m, d, key: y + dayOfYear(y, m ?? 1, d ?? 1) / daysInYear(y), text };
}

export function dateKey(value: unknown): number {
  return parseDate(value)?.key ?? Number.NaN;
}

export function keyToDate(key: number, precision?: "year" | "month" | "day"): string {
  const year = Math.floor(key);
  if (precision === "year") return String(year);
  // To the nearest millisecond, so that every date's own key reads back as that date.
  const ms = Math.round((key - year) * daysInYear(year) * DAY_MS);
  const at = new Date(dayNumber(year, 1, 1) * DAY_MS + ms);
  const month = `${at.getUTCFullYear()}-${pad(at.getUTCMonth() + 1)}`;
  return precision === "month" ? month : `${month}-${pad(at.getUTCDate())}`;
}

/** Today by the device's own calendar. */
export function todayKey(): number {
  const now = new Date();
  return dateKey(`${now.getFullYear()}-${pad(now.getMonth() + 1)}-${pad(now.getDate())}`);
}

/** The key of the last day that a date can mean. */
export function lastDayKey(value: unknown): number {
  const span = dateSpan(value);
  return span ? dateKey(new Date(span[1]).toISOString().slice(0, 10)) : Number.NaN;
}

export function yearOf(value: unknown): number | null {
  return parseDate(value)?.y ?? null;
}

/** The first and the last day a date can mean, each as the milliseconds of its first moment in UTC. */
export function dateSpan(value: unknown): [first: number, last: number] | null {
  const date = parseDate(value);
  if (!date) return null;
  const { y, m, d } = date;
  const lastMonth = m ?? 12;
  return [dayNumber(y, m ?? 1, d ?? 1) * DAY_MS, dayNumber(y, lastMonth, d ?? daysInMonth(y, lastMonth)) * DAY_MS];
}

/**
 * A date as old deeds write it: the Julian calendar, with the year beginning on 25 March. Late in the written year,
 * from January on, both years are named: "1699/1700-02-10".
 */
export function parseOldStyle(value: unknown): OldStyleDate | null {
  const match = /^(\d{4})(?:\/(\d{4}|\d\d))?(?:-(\d\d)(?:-(\d\d))?)?$/.exec(textOf(value).trim());
  if (!match) return null;
  const written = Number(match[1]);
  const both = match[2] !== undefined;
  if (both && secondYear(written, match[2]!) !== written + 1) return null;
  const m = match[3] === undefined ? null : Number(match[3]);
  const d = match[4] === undefined ? null : Number(match[4]);
  if (m !== null && (m < 1 || m > 12)) return null;
  // March with both years and no day is its first 24 days; with one year, its last.
  const late = m !== null && (m < 3 || (m === 3 && (d === null ? both : d < 25)));
  if (both && m !== null && !late) return null;
  const y = late || both ? written + 1 : written;
  if (d !== null && (d < 1 || d > julianDaysInMonth(y, m!))) return null;
  const rest = (m === null ? "" : `-${pad(m)}`) + (d === null ? "" : `-${pad(d)}`);
  const text = (late || both ? `${match[1]}/${String(y).padStart(4, "0")}` : match[1]) + rest;
  const ns = d === null ? String(y).padStart(4, "0") + rest : gregorianOf(y, m!, d);
  return { text, ns, y, m, d };
}

/** How an instrument's date reads: as the deed wrote it, where the chain keeps that. */
export function dateText(record: Partial<EventRecord> | null | undefined, field: DateField): string {
  const old = isRecord(record?.old_style) ? parseOldStyle(record.old_style[field]) : null;
  if (old) return `${old.text} O.S.`;
  if (field === "date") return textOf(record?.date);
  return textOf(instrumentOf(record)[field]);
}

/** A kept date as people read it here, the month first. */
export function usDate(text: unknown): string {
  const kept = textOf(text);
  const match = /^(\d{4}(?:\/\d{2,4})?)(?:-(\d\d)(?:-(\d\d))?)?( O\.S\.)?$/.exec(kept);
  if (!match) return kept;
  const [, year, month, day, oldStyle = ""] = match;
  return (month ? `${month}/` : "") + (day ? `${day}/` : "") + year + oldStyle;
}

const isLeap = (y: number) => y % 4 === 0 && (y % 100 !== 0 || y % 400 === 0);
const daysInYear = (y: number) => (isLeap(y) ? 366 : 365);

function daysInMonth(y: number, m: number): number {
  if (m === 2) return isLeap(y) ? 29 : 28;
  return m === 4 || m === 6 || m === 9 || m === 11 ? 30 : 31;
}

const julianDaysInMonth = (y: number, m: number) => (m === 2 && y % 4 === 0 ? 29 : daysInMonth(y, m));

const dayOfYear = (y: number, m: number, d: number) => dayNumber(y, m, d) - dayNumber(y, 1, 1);

const gregorianLeapDays = (year: number) => Math.floor(year / 4) - Math.floor(year / 100) + Math.floor(year / 400);

/** Days since 1970 in the Gregorian calendar. `Date.UTC` would take the years below 100 for 1900 and on. */
function dayNumber(y: number, m: number, d: number, leapDays = gregorianLeapDays): number {
  const year = m > 2 ? y : y - 1;
  const month = m > 2 ? m - 3 : m + 9;
  return 365 * year + leapDays(year) + Math.floor((153 * month + 2) / 5) + d - 719_469;
}

function secondYear(first: number, written: string): number {
  if (written.length === 4) return Number(written);
  const year = first - (first % 100) + Number(written);
  return year > first ? year : year + 100;
}

/** The Julian calendar leaves out no leap day. In the years from 200 to 300 both count alike. */
const gregorianOf = (y: number, m: number, d: number): string =>
  new Date(dayNumber(y, m, d, (year) => Math.floor(year / 4) - 2) * DAY_MS).toISOString().slice(0, 10);
