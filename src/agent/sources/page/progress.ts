import type { SourceRecord } from "../types";

export type StepState = "done" | "current" | "later";

/** Only a registry of deeds has a test deed to check, and a blind test. */
const DEEDS = ["directions", "learning", "check", "blind", "ready"];
const OTHERS = ["directions", "learning", "ready"];
const COUNTS_AS = new Map([
  ["blind_failed", "blind"],
  ["blocked", "learning"],
  ["using", "learning"],
]);

export const isDeeds = ({ kind = "registry" }: Pick<SourceRecord, "kind">): boolean => kind === "registry";

/** How far the source has come on its kind's way; −1 for a status that isn't on it. */
export function placeOf(source: SourceRecord): number {
  const way = isDeeds(source) ? DEEDS : OTHERS;
  return way.indexOf(COUNTS_AS.get(source.status) ?? source.status);
}

/** Steps 1 to 5. The first is done with the source's being here, and the second only while a website is allowed. */
export function stepState(source: SourceRecord, step: number): StepState {
  if (step === 2 && source.hosts?.allowed_at && !source.hosts.allowed?.length) return "current";
  const [at, its] = [placeOf(source), step - 2];
  if (its < at || its < 0 || source.status === "ready") return "done";
  return its === at ? "current" : "later";
}

/** A newer answer that the page must show. A new download may come without a new status. */
export function hasMoved(shown: SourceRecord, now: SourceRecord): boolean {
  return seen(shown) !== seen(now) || hasNewDownload(shown, now);
}

export const hasNewDownload = (shown: SourceRecord, now: SourceRecord): boolean =>
  shown.test?._mtime !== now.test?._mtime || shown.blind?._mtime !== now.blind?._mtime;

/** The owner typed or ticked something in here that isn't saved yet. */
export const isTypedIn = (element: Element): boolean =>
  [...element.querySelectorAll<HTMLInputElement>("input")].some(
    (box) => box.value !== box.defaultValue || box.checked !== box.defaultChecked,
  );

const seen = ({ status, notes = [], has_playbook, learned }: SourceRecord): string =>
  JSON.stringify([status, notes, !!has_playbook, learned?.state ?? ""]);
