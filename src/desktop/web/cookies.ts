import type { Cookie, CookiesSetDetails } from "electron";
import { recordOf } from "../../base";
import { publicHost, withoutFinalDot } from "./addresses";

/** One cookie, as it travels between the owner's browser and the agent's. */
export interface HandCookie {
  name: string;
  value: string;
  domain: string;
  host_only: boolean;
  path: string;
  secure: boolean;
  http_only: boolean;
  same_site: "strict" | "lax" | "none" | "";
  /** In Unix seconds; null for one that ends with the browser. */
  expires: number | null;
}

/** Below these an organisation's name is one label further down: deeds.co.uk. */
const SECOND_LEVELS = new Set(["co", "com", "gov", "org", "net", "ac", "state"]);

/** The part of a host's name that one organisation holds, near enough. */
export function siteOf(host: string): string {
  const labels = withoutFinalDot(host).split(".");
  const [second = "", last = ""] = labels.slice(-2);
  if (last === "us" && labels.length >= 4) return labels.slice(-4).join(".");
  const isDeeper = labels.length >= 3 && last.length === 2 && SECOND_LEVELS.has(second);
  return labels.slice(isDeeper ? -3 : -2).join(".");
}

/** A host's own cookie: for itself, or for a parent of it down to its site, never above. */
export function siteCookie(domain: string, host: string, hostOnly: boolean): boolean {
  const own = withoutDots(domain);
  const page = withoutFinalDot(host);
  if (!own || !publicHost(page)) return false;
  if (own === page) return true;
  const site = siteOf(page);
  return !hostOnly && page.endsWith(`.${own}`) && (own === site || own.endsWith(`.${site}`));
}

const withoutLeadingDots = (domain: string): string => domain.toLowerCase().replace(/^\.+/, "");
const withoutDots = (domain: string): string => withoutFinalDot(withoutLeadingDots(domain));

const NAME = /^[\w!#$%&'*+.^`|~-]{1,256}$/;
const PLAIN = /^[^\x00-\x1f\x7f;]*$/;
const MOST_VALUE = 4096;
const MOST_PATH = 1024;

const isSound = (name: unknown, value: unknown): boolean =>
  typeof name === "string" &&
  typeof value === "string" &&
  NAME.test(name) &&
  PLAIN.test(value) &&
  value.length <= MOST_VALUE;
const isPath = (path: unknown): path is string => typeof path === "string" && path.startsWith("/") && PLAIN.test(path);

const GOES = { strict: "strict", lax: "lax", no_restriction: "none", unspecified: "" } as const;
const COMES = new Map<unknown, CookiesSetDetails["sameSite"]>([
  ["strict", "strict"],
  ["lax", "lax"],
  ["none", "no_restriction"],
]);

/** A cookie of the owner's browser as it is handed over; null when a browser wouldn't take it. */
export function toHand(cookie: Cookie): HandCookie | null {
  const { name, value, domain, path, session, expirationDate, sameSite } = cookie;
  if (!isSound(name, value)) return null;
  return {
    name,
    value,
    domain: withoutLeadingDots(domain ?? ""),
    host_only: cookie.hostOnly === true,
    path: isPath(path) && path.length <= MOST_PATH ? path : "/",
    secure: cookie.secure === true,
    http_only: cookie.httpOnly === true,
    same_site: GOES[sameSite] ?? "",
    expires: !session && expirationDate && expirationDate > 0 ? Math.round(expirationDate) : null,
  };
}

/** A cookie of the agent's browser as the owner's sets it; null unless it is the shown page's site's own. */
export function fromHand(given: unknown, page: URL): CookiesSetDetails | null {
  const cookie = recordOf(given);
  const { name, value, path: givenPath, expires } = cookie as Partial<HandCookie>;
  const domain = typeof cookie.domain === "string" ? cookie.domain : "";
  const isHostOnly = cookie.host_only === true;
  if (!isSound(name, value) || !siteCookie(domain, page.hostname, isHostOnly)) return null;

  const secure = cookie.secure === true;
  const path = isPath(givenPath) ? givenPath.slice(0, MOST_PATH) : "/";
  const host = isHostOnly ? page.hostname : withoutLeadingDots(domain);
  const sameSite = COMES.get(cookie.same_site);
  return {
    url: `${secure ? "https:" : page.protocol}//${host}${path}`,
    name,
    value,
    path,
    secure,
    httpOnly: cookie.http_only === true,
    ...(!isHostOnly && { domain: `.${host}` }),
    ...(sameSite && { sameSite }),
    ...(typeof expires === "number" && expires > 0 && { expirationDate: expires }),
  };
}
