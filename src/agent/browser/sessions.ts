import type { BrowserSession, OwnTab } from "./types";

// What the agent's browsers are, in whatever order their server lists them.

const LIVE = new Set(["working", "yours", "needs_you", "queued"]);

export const isLive = (browser: BrowserSession | null | undefined): browser is BrowserSession =>
  !!browser && LIVE.has(browser.state);

/** Somebody can act in it. */
export const isUsable = (browser: BrowserSession | null | undefined): browser is BrowserSession =>
  isLive(browser) && browser.state !== "queued";

/** Who has a browser in hand. One that needs its owner needs them, whoever drives it. */
export type Holder = "merro" | "owner" | "needs" | "";

export function holderOf(browser: BrowserSession | null): Holder {
  if (!isLive(browser)) return "";
  if (browser.state === "needs_you") return "needs";
  return browser.yours ? "owner" : "merro";
}

/** The one to bring to the front when nothing else is there. */
export const firstOf = (list: readonly BrowserSession[]): string =>
  (list.find(({ state }) => state === "needs_you") ?? list.find(isLive) ?? list[0])?.id ?? "";

export const tabName = ({ title, registry, site }: BrowserSession): string => title || registry || site || "Browser";

export const ownName = ({ name, title, site }: OwnTab): string => name || title || site || "Your tab";

/** The desktop app names its tabs so; no browser on the server is. */
export const isOwn = (id: string): boolean => id.startsWith("d-");

/** What the agent needs, out of "Registry: a robot check: press it". */
export const needOf = ({ say = "" }: BrowserSession): string => say.split(": ")[1]?.trim() || "have a look";

/** The list with this browser's newest record: in its place, else first. */
export function withSession(list: readonly BrowserSession[], browser: BrowserSession): BrowserSession[] {
  return list.some(({ id }) => id === browser.id)
    ? list.map((one) => (one.id === browser.id ? browser : one))
    : [browser, ...list];
}
