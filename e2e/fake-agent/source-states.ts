/*
 * Gives one sample record for each state of a source and puts them all into a `Sources`.
 * `fillWithEveryState` walks `EVERY_STATE` and hands each entry to `Sources.add`, which fills in
 * what the entry leaves out: the `directions` entry has no status of its own and gets the default.
 * Entries are put together by spreading `site` and `learned`, so a key written later in an entry
 * wins. The times in them are taken once, when the module is loaded.
 */
import type { SourceRecord } from "../../src/agent/types";
import { now } from "./beats";
import { FOUND, type Sources } from "./sources";

/**
 * In seconds, to be taken from `now()`.
 */
const DAY = 86_400;
/**
 * The host is both proposed and allowed, as for a source whose site was already agreed to. `more`
 * is spread last and not merged in depth: a `hosts` in it would replace the whole object here,
 * `allowed_at` included.
 */
const site = (host: string, more: object = {}) => ({
  url: `https://${host}/search`,
  hosts: { proposed: [host], allowed: [host], allowed_at: now() - DAY },
  ...more,
});
/**
 * Wrapped in its own key, so that an entry can spread it beside `site`: `learned("failed", { why
 * })` gives `{ learned: { state: "failed", at, why } }`.
 */
const learned = (state: string, more: object = {}) => ({ learned: { state, at: now() - DAY, ...more } });
const NOTES = ["The search needs the book with four digits.", "Page images open in a window of their own."];

/** A source in every state there is, each named after it. */
export const EVERY_STATE: Readonly<Record<string, Partial<SourceRecord>>> = {
  directions: {
    url: "https://records.harrowcounty.example/search",
    hosts: { proposed: ["records.harrowcounty.example", "harrow.deedimages.example"], allowed: [] },
    directions: "Choose Book/Page, accept the disclaimer.\nBooks before 1850 are on a page of their own.",
    known: { words: "This site asks each visitor to prove they're a person." },
  },
  learning: { ...site("deeds.ashby.example"), status: "learning", notes: NOTES, login: "optional" },
  check: { ...site("deeds.corrie.example"), status: "check", test: FOUND, test_deed: { book: "1519", page: "222" } },
  blind: { ...site("deeds.wexley.example"), status: "blind", test: FOUND },
  "blind failed": {
    ...site("deeds.dunmore.example"),
    status: "blind_failed",
    notes: NOTES,
    test: FOUND,
    blind: { ...FOUND, summary: "A mortgage of the same day.", kind: "Mortgage" },
  },
  ready: {
    ...site("deeds.elsing.example"),
    status: "ready",
    test: FOUND,
    blind: FOUND,
    records_from: { year: 1790, source: "user" },
  },
  "ready with notes": {
    ...site("deeds.farrow.example"),
    status: "ready",
    ready_notes: true,
    notes: NOTES,
    records_from_proposal: { year: 1812, url: "https://deeds.farrow.example/about", quote: "Our books begin in 1812." },
  },
  blocked: {
    ...site("deeds.garrick.example"),
    status: "blocked",
    login: "required",
    blocked: {
      kind: "needs_website",
      host: "images.garrick.example",
      words: "The page images come from images.garrick.example, and a sign-in is asked for first.",
      actions: ["allow", "account", "retry"],
    },
  },
  using: {
    ...site("deeds.hollis.example"),
    status: "using",
    probe: {
      hosts: {
        "deeds.hollis.example": { state: "reachable", words: "It answers." },
        "images.hollis.example": { state: "robot_check", words: "It asks each visitor to prove they're a person." },
        "old.hollis.example": { state: "site_error", words: "It answers with an error of its own." },
      },
    },
  },
  "being learned": { ...site("maps.ashby.example"), kind: "tax_map", status: "learning", ...learned("learning") },
  learned: { ...site("plans.ashby.example"), kind: "plans", status: "ready", ...learned("learned") },
  "learned by its word": {
    ...site("parcels.birchmark.example"),
    kind: "gis",
    status: "ready",
    statewide: true,
    ...learned("learned", { how: "said", search: "map 4, lot 17" }),
  },
  "failed to learn": {
    ...site("probate.ashby.example"),
    kind: "probate",
    status: "learning",
    ...learned("failed", { why: "the results never came up." }),
  },
  "with an account": {
    ...site("vitals.ashby.example"),
    kind: "other",
    kind_name: "Vital records",
    status: "ready",
    login: "required",
    account: { saved: true, username: "quist" },
    signin: { ok: false, words: "The last sign-in failed: the site didn't take the password." },
    hosts_applied: false,
  },
};

/**
 * No entry has an id, so `add` numbers them in the order of the table, and a second call adds a
 * second set instead of replacing the first.
 */
export function fillWithEveryState(sources: Sources): void {
  for (const [state, fields] of Object.entries(EVERY_STATE)) {
    // The table's key becomes the name to look for on the page: "blind failed" is listed as "Blind
    // failed".
    const name = `${state.charAt(0).toUpperCase()}${state.slice(1)}`;
    // `state` here is a field of the record and always "XB"; the loop's `state` goes into the name
    // alone. The entry's fields come last, so an entry could set its own county or name.
    sources.add({ name, state: "XB", county: "Ashby", ...fields });
  }
}
