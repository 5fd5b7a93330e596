/** The undivided shares that an instrument lists, and what is doubtful in them beside those that stand. */
import type { EventRecord, HeldShare, Share } from "../../types";
import type { Report } from "../issues";
import type { ReadSigner } from "../parties/signer";
import { signingOf } from "../parties/signing";
import { isPresent, listingText, textOf } from "../text";
import type { Held } from "./holders";
import { isShare, sumOf, WHOLE } from "./lanes";
import { parseShare, sharesOf, shareText } from "./shares";

const EVERYONE = "list everyone who holds a share after this deed (its grantor too, if they keep one).";

/** Whether an instrument says in which shares its land is held, or should. */
export const saysShares = (event: EventRecord): boolean =>
  isPresent(event.shares) ? sharesOf(event) !== null : textOf(event.description).includes("ndivided");

/** Who holds what it conveys from then on; none where it lists nobody. `from` is whose land it conveys. */
export function sharesListed(
  event: EventRecord,
  from: readonly Held[],
  holders: readonly Held[],
  read: ReadSigner,
  report: Report,
): readonly HeldShare[] {
  const warn = (message: string) => report.warning(`event ${event.id}`, message);
  const conveyed = from.length > 0 ? sumOf(from) : WHOLE;
  if (!isPresent(event.shares)) {
    const part = from.length > 0 ? partNamed(textOf(event.description)) : null;
    if (part && !isShare(part, conveyed)) {
      warn(`It conveys an undivided ${shareText(part)}, its description says, but lists no shares: ${EVERYONE}`);
    }
    return [];
  }
  const listed = sharesOf(event);
  if (!listed) return [];
  const sum = sumOf(listed);
  if (sum[0] < sum[1] && !isShare(sum, conveyed)) {
    warn(`Its shares add up to ${shareText(sum)}, not the whole: ${EVERYONE}`);
  }
  if (listed.length < 2) warn('One share is the whole: list two or more holders, or leave "shares" out.');
  const repeated = repeatedNames(listed);
  if (repeated.length > 0) {
    warn(
      `Its shares name ${repeated.join(", ")} more than once: give each holder one share (add theirs together), or the lanes show them twice.`,
    );
  }

  const others = from.length > 0 ? holders.filter((held) => !from.includes(held)) : [];
  const isOther = ({ name, share }: HeldShare) =>
    others.some((held) => isShare(share, held.share) && signingOf(read(name), read(held.name)) === "named");
  const own = listed.filter((one) => !isOther(one));
  if (own.length < listed.length) {
    const names = listed.filter(isOther).map(({ name }) => name);
    warn(`Its shares list ${names.join(", ")}, whose share it doesn't convey: list only who holds what it conveys.`);
  }
  return isShare(sumOf(own), conveyed) ? own : listed;
}

function repeatedNames(listed: readonly HeldShare[]): string[] {
  const seen = new Set<string>();
  const repeated = new Set<string>();
  for (const { name } of listed) {
    const key = listingText(name).toLowerCase();
    if (seen.has(key)) repeated.add(name);
    seen.add(key);
  }
  return [...repeated];
}

/** The share in "an undivided one-half interest" or "one undivided half in common". */
function partNamed(description: string): Share | null {
  if (!/undivided/i.test(description)) return null;
  const found = /(?:(\S+)\s+)?\bundivided\s+(\S+)(?:\s+(\S+))?/i.exec(description) ?? [];
  const [before, first, second] = found.slice(1).map((word = "") => word.replace(/[,.;]+$/, ""));
  return parseShare(first) ?? parseShare(`${first} ${second}`) ?? parseShare(`${before} ${first}`);
}
