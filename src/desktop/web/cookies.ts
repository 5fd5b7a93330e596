import { withoutFinalDot } from "./addresses";

/** Below these an organisation's name is one label further down: deeds.co.uk. */
const SECOND_LEVELS = new Set(["co", "com", "gov", "org", "net", "ac", "state"]);

/** The part of a host's name that one organisation holds, near enough. */
export function siteOf(host: string): string {
  const labels = withoutFinalDot(host).split(".");
  const [second, last] = labels.slice(-2);
  if (last === "us" && labels.length >= 4) return labels.slice(-4).join(".");
  const isDeeper = labels.length >= 3 && last.length === 2 && SECOND_LEVELS.has(second);
  return labels.slice(isDeeper ? -3 : -2).join(".");
}
