import { Dialogs } from "../../frame";
import { KINDS, type SiteKind, wordsOf } from "../kinds";
import type { Blocked, Learned, Login, SourceKind, SourceRecord } from "./types";

const wordsBy = <Words>(pick: (kind: SiteKind) => Words) =>
  Object.fromEntries(Object.entries(KINDS).map(([id, kind]) => [id, pick(kind)])) as Record<SourceKind, Words>;

const { registry, tax_map, ...others } = wordsBy(({ label, formLabel }) => formLabel ?? label);
/** In the order of the form's list. */
export const KIND: Record<SourceKind, string> = { registry, tax_map, ...others };

/** After "Add ". */
export const KIND_ADD = wordsBy(({ add }) => add);

/** What the site is called, and what is found there. */
export const KIND_SITE = wordsBy(({ site, thing }) => [site, thing] as const);

export const LOGIN: Record<Login, string> = {
  none: "No sign-in",
  optional: "Works as a guest; an account shows more",
  required: "Needs an account",
};

/** Each status's step, of five whatever the kind, and its words. */
export const STEP: Record<string, readonly [step: number, label: string]> = {
  directions: [2, "Allow its websites"],
  learning: [3, "Merro is learning it"],
  check: [4, "Check Merro's test deed"],
  blind: [5, "Blind test"],
  blind_failed: [5, "Blind test didn't match"],
  ready: [6, "Ready"],
  blocked: [3, "Merro can't use it"],
  using: [3, "In use on a job"],
};

/** A table's entry for a server's word, which may be one that the table lacks. */
export function entry<T>(table: Readonly<Record<string, T>>, key = ""): T | undefined {
  return Object.hasOwn(table, key) ? table[key] : undefined;
}

export function kindWords({ kind, kind_name }: Pick<SourceRecord, "kind" | "kind_name">): string {
  if (kind === "other" && kind_name) return kind_name;
  return entry(KIND, kind) ?? kind ?? "";
}

export function statusWords(status: string, withNotes?: boolean, blocked?: Blocked | null): string {
  if (status === "ready") return withNotes ? "Ready, with notes" : "Ready";
  if (status === "using") return "In use on a job";
  if (status === "blocked") {
    if (blocked?.kind === "needs_website") return "Needs a website";
    return /^(needs_signin|signin_failed)$/.test(blocked?.kind ?? "") ? "Needs an account" : "Merro can't use it";
  }
  const [step, label] = entry(STEP, status) ?? [0, status];
  return `Step ${Math.min(step, 5)} of 5 · ${label}`;
}

/** A tag in a status's look. */
export function tag(text: string, status: string, withNotes = false): HTMLElement {
  const tones: Record<string, string> = { ready: withNotes ? "warn" : "ok", blind_failed: "warn", blocked: "err" };
  const element = Dialogs.ui.chip(text, entry(tones, status) ?? "accent");
  element.className += ` reg-chip s-${status}${status === "ready" && withNotes ? " notes" : ""}`;
  return element;
}

/** The tag that says how far a source has come. */
export function chip(status: string, withNotes?: boolean, blocked?: Blocked | null): HTMLElement {
  return tag(statusWords(status, withNotes, blocked), status, withNotes);
}

/** What the agent made of a demonstration, in the words of the source's kind; empty when there is nothing to say. */
export function learnedWords(learned: Learned | null | undefined, canShow: boolean, kind?: string): string {
  const { site, thing } = wordsOf(kind);
  const { state, at, how, why } = learned ?? {};
  if (state === "learning") return `Merro is learning this ${site} from what you showed it on ${day(at)}.`;
  if (state === "learned") {
    const found = `its own test found the same ${thing}.`;
    if (how === "said") return `Merro says it learned this ${site} on ${day(at)}: it says ${found}`;
    return `Merro learned this ${site} on ${day(at)}: ${found}`;
  }
  if (state !== "failed") return "";
  const then = canShow ? "Show Merro again?" : "You can show Merro again in Corvane's desktop app.";
  return `Merro couldn't repeat it: ${reason(why)}. ${then}`;
}

/** Why something didn't work, ready to stand within a sentence. */
export const reason = (why?: string): string => (why || "a step didn't work").replace(/[.\s]+$/, "");

/** Epoch seconds as "January 5, 2031", in the reader's own way. */
export const day = (seconds = 0): string =>
  new Date(seconds * 1000).toLocaleDateString(undefined, { month: "long", day: "numeric", year: "numeric" });

export const shortDay = (seconds = 0): string =>
  new Date(seconds * 1000).toLocaleDateString(undefined, { month: "short", day: "numeric" });
