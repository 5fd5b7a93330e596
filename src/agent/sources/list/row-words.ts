import { wordsOf } from "../../kinds";
import { hostOf } from "../hosts";
import type { SourceListing, SourceRecord } from "../types";
import { day, reason, shortDay, statusWords } from "../words";

export interface Line {
  label: string;
  words: string;
  tone?: "ok" | "warn";
}

export const titleOf = ({ name, url }: SourceListing): string => name || hostOf(url) || "Source";

export function tagOf({ learned, status = "" }: SourceListing, record?: SourceRecord) {
  if (learned?.state === "learned") return { text: "Learned", tone: "ok" };
  if (learned?.state === "failed") return { text: "Couldn't repeat it", tone: "warn" };
  if (learned?.state === "learning") return { text: "Learning", tone: "accent" };
  const withNotes = !!record?.ready_notes;
  const tones = new Map([
    ["ready", withNotes ? "warn" : "ok"],
    ["blocked", "err"],
    ["blind_failed", "warn"],
  ]);
  return { text: statusWords(status, withNotes, record?.blocked), tone: tones.get(status) };
}

export function whereOf({ url, statewide, towns, county, state }: SourceListing): string {
  const place = statewide
    ? `Every town in ${state || "the state"}`
    : towns || [county, state].filter(Boolean).join(", ");
  return [hostOf(url), place].filter(Boolean).join(" · ");
}

/** What the agent learned of a source, and whether its own test of it worked. */
export function learnedLines(row: SourceListing, record?: SourceRecord): Line[] {
  const { learned, shown_at, created_at } = row;
  const { state = "none", at, how, why, search } = learned ?? {};
  const shown = day(shown_at || at);
  const how_searched = search ? ` (${search})` : "";
  const thing = wordsOf(row.kind).thing;
  switch (state) {
    case "none": {
      const when = created_at ? `, on ${day(created_at)}` : "";
      return [{ label: "Set up:", words: `from your directions${when}. ${sentence(statusOf(row, thing, record))}` }];
    }
    case "learning":
      return [
        { label: "Learning:", words: `from the search you showed Merro on ${shown}${how_searched}.` },
        { label: "Test search:", words: "not run yet. It runs once Merro has learned the site." },
      ];
    case "learned": {
      const when = day(at) === shown ? "that day" : `on ${shown}`;
      return [
        { label: "Learned:", words: `${day(at)}, from the search you showed Merro ${when}${how_searched}.` },
        how === "said"
          ? {
              label: "Test search:",
              words: `Merro says it found the same ${thing}. Corvane couldn't check it: the ${thing} was shown, not downloaded.`,
            }
          : { label: "Test search:", words: `worked. It found the same ${thing}, by Corvane's own check.`, tone: "ok" },
      ];
    }
    case "failed":
      return [
        { label: "Shown to Merro:", words: `${shown}${how_searched}.` },
        { label: "Test search:", words: `didn't work. ${sentence(why)}`, tone: "warn" },
      ];
    default:
      return [];
  }
}

function sentence(text?: string): string {
  const words = reason(text);
  return `${words.charAt(0).toUpperCase()}${words.slice(1)}.`;
}

function statusOf({ status = "" }: SourceListing, thing: string, record?: SourceRecord): string {
  const words = new Map([
    ["ready", `ready: Merro uses it for jobs${record?.ready_notes ? ", with notes" : ""}`],
    ["directions", "its websites aren't allowed for Merro yet"],
    ["learning", "Merro hasn't learned it yet"],
    ["check", `Merro has a test ${thing} for you to check`],
    ["blind", "waiting for its blind test"],
    ["blind_failed", `its blind test didn't find the same ${thing}`],
    ["using", "in use on a job"],
    ["blocked", record?.blocked?.words || "Merro can't use it yet"],
  ]);
  return words.get(status) ?? status;
}

/** How its last runs on jobs went. */
export function runsLine({ runs }: SourceListing): Line | null {
  const { count = 0, ok = 0, recent = [], last_at, last_ok } = runs ?? {};
  if (!count) return null;
  const label = "Last runs:";
  if (recent.length) {
    const last = recent
      .slice(0, 3)
      .map((run) => `${shortDay(run.at)}, ${run.ok ? "worked" : `didn't work (${reason(run.why)})`}`);
    return { label, words: `${last.join("; ")}.${count > 3 ? ` ${ok} of ${count} worked.` : ""}` };
  }
  const last = last_at ? `; the last, on ${day(last_at)}, ${last_ok ? "worked" : "didn't"}` : "";
  return { label, words: `${ok} of ${count} worked${last}.` };
}
