import { parseDistance } from "../distance";
import type { DistanceResult } from "../types";
import { accountOf } from "./account";
import type { Way } from "./items";
import { inFeet, type Part } from "./lengths";
import type { Account, Length } from "./walk";

/** What a whole call comes to. */
export type CallReading =
  | {
      kind: "course";
      az: number;
      /** Only "westerly" or the like gives the way. */
      isGeneral: boolean;
      /** The words that stand before its length, or behind it. */
      words: string;
      distance: DistanceResult;
    }
  /** It gives no length, and at most a direction in words: "southerly by the wall to the brook". */
  | { kind: "led"; az: number | null }
  /** It only tells of the corner where the call before it ended, or the first begins. */
  | { kind: "corner" }
  /**
   * "several": more than one call. "unknown", "twofold", "side", "distance": `words` can't be told, can be read two ways, name a side of the land, or are why
   * the length can't be used. "bearing": why the bearing can't. "open": it lacks its bearing or its length.
   */
  | {
      kind: "unread";
      for: "several" | "unknown" | "twofold" | "side" | "distance" | "bearing" | "open";
      words: string;
    };

const SEVERAL = "it gives more than one";
const CURVED = "it's a curve's. Give the bearing and length of its chord";

/** Reads a call: the way it runs, its length, and whatever else it says, so that no word changes either unseen. */
export function readCall(text: string, units: { typed: string; foot: string }): CallReading {
  const account = accountOf(text);
  const unread = (why: (CallReading & { kind: "unread" })["for"], words = "") =>
    ({ kind: "unread", for: why, words }) as const;
  const { ways, lengths, chord, fault, unknown, twofold } = account;
  const isMeasured = lengths.length > 0 || account.strays > 0 || ways.some(({ given }) => given === "figures");

  if (
    account.isOfCorner &&
    !account.isCurve &&
    !ways.length &&
    !lengths.length &&
    !unknown &&
    !twofold &&
    !account.strays
  )
    return { kind: "corner" };
  if (account.isSeveral) return unread("several");
  if (fault) return unread(fault.of === "bearing" ? "bearing" : "distance", fault.error);
  const length = account.isCurve ? (chord.length ?? null) : ownLength(lengths);
  const way = account.isCurve ? chordWay(account) : wayOf(ways);
  if (length === "several" || way === "several" || (length && account.strays)) return unread("distance", SEVERAL);
  if (unknown) return unread("unknown", unknown);
  if (twofold) return unread("twofold", twofold);
  if (account.isCurve && !(length && way)) return unread("distance", CURVED);
  if (!length) {
    if (isMeasured || account.isMeasured || !(account.isLed || way)) return unread("open");
    return { kind: "led", az: way?.az ?? null };
  }
  const before = cut(text.slice(0, length.at));
  if (!way) return account.hasSide && before ? unread("side", before) : unread("open");
  const words = before || cut(text.slice(length.end).split(/\b(?:to|until|unto)\b/i)[0]!);
  const given = { text: text.slice(length.at, length.end), approx: length.isAbout || account.isNearly };
  const distance = parseDistance(given, units.typed, { foot: units.foot });
  if (!distance.ok || distance.ft === null) return unread("distance", distance.error ?? "");
  return { kind: "course", az: way.az, isGeneral: way.given === "general", words, distance };
}

const cut = (words: string) => words.replace(/^[\s,]+|(?:[\s,]|\b(?:for|an?|an?\s+distance\s+of)\b)+$/gi, "");

/** The call's own length. What it passes on its way can't lie behind its end. */
export function ownLength(lengths: readonly Length[]): Length | "several" | null {
  const of = (kind: Length["of"]) => lengths.filter((length) => length.of === kind);
  const [own, ...others] = [of("whole"), of("call"), of("corner")].find((found) => found.length) ?? [];
  if (!own) return null;
  const isBare = lengths.length > 1 && lengths.some(({ parts }) => parts.some(({ unit }) => !unit));
  const isLongest = lengths.every(({ parts }) => !(feet(parts) > feet(own.parts) * 1.000001));
  return others.length || isBare || !isLongest ? "several" : own;
}

/** Bare figures among them are never compared: a call has one length in them, or none. */
const feet = (parts: readonly Part[]) => inFeet(parts.map((part) => ({ ...part, unit: part.unit ?? "ft" })));

/** Figures go before a direction in words, which may only name what the call follows. */
export function wayOf(ways: Account["ways"]): Way | "several" | null {
  const best = ["figures", "point", "word", "general"]
    .map((given) => ways.filter((way) => way.given === given))
    .find((found) => found.length);
  if (!best) return null;
  const [first] = best;
  const isSame = best.every(({ az }) => Math.abs(az - first!.az) < 1e-9);
  return isSame && ways.every(({ az }) => turnBetween(az, first!.az) < 90) ? first! : "several";
}

const turnBetween = (a: number, b: number) => Math.abs(((a - b + 540) % 360) - 180);

function chordWay({ chord }: Account): Way | null {
  return chord.az === undefined ? null : { kind: "way", az: chord.az, given: "figures", isSide: false };
}
