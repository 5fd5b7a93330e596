import type { ProjectVersion } from "../types";
import { whoKind } from "./versions";

const KIND_SUMMARY = new Map([
  ["save", "Saved"],
  ["map", "Map saved"],
  ["filing", "A deed filed"],
  ["turn", "Merro's turn"],
  ["job", "Merro's job changed"],
  ["before-revert", "As it stood before going back"],
  ["revert", "Went back"],
]);

/** What a version holds, in its own words or its kind's. */
export const summaryOf = ({ summary, kind }: ProjectVersion, without = "Saved"): string =>
  summary || KIND_SUMMARY.get(kind ?? "") || without;

/** `you` is the name that the server has for this user. */
export function whoWord(version: ProjectVersion, you: string): string {
  const who = whoKind(version);
  if (who !== "user") return who === "helper" ? "A helper" : "Merro";
  const person = String(version.who?.person ?? "");
  return ["", "owner", you].includes(person) ? "You" : Array.from(person).slice(0, 40).join("");
}

let made: Record<"day" | "time", Intl.DateTimeFormat> | null = null;

/** Made once: for thousands of cards, `toLocaleString` would take seconds. The first takes as long as a page's frame. */
function formats() {
  made ??= {
    day: new Intl.DateTimeFormat(undefined, { year: "numeric", month: "short", day: "numeric" }),
    time: new Intl.DateTimeFormat(undefined, { hour: "numeric", minute: "2-digit" }),
  };
  return made;
}

/** "Today, 9:05 AM", or the day; empty for what isn't a date. */
export function timeText(at: unknown, now = new Date()): string {
  const date = dateOf(at);
  if (!date) return "";
  const day = date.toDateString() === now.toDateString() ? "Today" : formats().day.format(date);
  return `${day}, ${formats().time.format(date)}`;
}

export function timeOfDay(at: unknown): string {
  const date = dateOf(at);
  return date ? formats().time.format(date) : "";
}

function dateOf(at: unknown): Date | null {
  const date = new Date((at ?? "") as string);
  return Number.isNaN(date.getTime()) ? null : date;
}
