/**
 * What an instrument does to the ownership of a lot, read from the words of its type. Such a list never ends: the forms
 * show what comes of it, and a paper that is misread is mended by adding its words to the row that it belongs to.
 */
import type { EventRecord } from "../../types";
import { instrumentOf } from "../document";
import { textOf } from "../text";
import { conveysNoLand, leavesTheSurface } from "./takings";

export type Effect =
  /** The land goes from the grantor to the grantee. What no row knows does so too. */
  | "conveys"
  /** Nobody's ownership changes: it secures a debt, gives a use of the land, or draws it on paper. */
  | "keeps"
  /** The land is to go to the grantee by a later deed. */
  | "later"
  /** The land goes to the grantee when the owner dies, unless they sell it before. */
  | "at death"
  /** Only what its signer has passes, and that may be nothing. */
  | "releases"
  /** It mends an older instrument, and takes effect with that one. */
  | "mends"
  /** Somebody has died, and it says who takes their land. */
  | "death"
  /** An officer, a lender or a court passes the owner's land on. */
  | "forced";

const DEBT =
  "mortgages?|liens?|deeds? of trust|trust deeds?|security deeds?|deeds? to secure debt|loan deeds?|judgments?|taxes|lis pendens";
const USE = "leases?|rents|easements?|rights? of way|contracts?|options?|beneficial interests?|minerals?|oil|gas";
const RELEASE =
  "releases?|satisfaction|discharge|cancell?ation|assignment|transfer|extension|modification|subordination|renewal|termination|waiver|surrender|ratification";

/**
 * The first row with words that stand in the type counts: a "Release of Mortgage" is no mortgage, and an "Affidavit of
 * Heirship" no mere affidavit. "…" is any words between two, and "~" the rest of a word.
 */
// biome-ignore format: a table reads best in rows
const TYPES: readonly (readonly [Effect, string])[] = [
  ["forced", "notice of …taking"],

  // Papers that only speak of others.
  ["keeps", "notice|lis pendens|appointment|resignation|substitution of trustee|power of attorney|petition|inventory|letters|votes?|acceptance of …(?:trust~|appointment)"],
  ["keeps", "(?:orders?|decree|judgment|report|licen[cs]e) (?:of|for|to|approving|confirming|authori[sz]ing|directing|ratifying) …(?:sale|sell)"],
  ["keeps", "orders? of conditions|declaration of forfeiture|forfeiture of …contract|marital property agreement"],
  ["keeps", `(?:${RELEASE}) (?:of|for) …(?:${DEBT}|${USE})`],
  ["keeps", `(?:correct~|confirm~|re-?record~|amend~|scrivener~) …(?:${DEBT}|${USE})|partial release`],
  ["keeps", "certificate of (?:(?:tax|sheriff'?s|foreclosure) )?(?:sale|purchase|entry|trust|compliance|completion)|(?:sale|tax|tax sale) certificate|abstract of judgment"],

  ["mends", "correct~|confirm~|re-?record~|scrivener~|reformation|ratification|nunc pro tunc|patents?|allotment~|homestead certificate|final certificate|receiver'?s receipt"],
  ["keeps", "(?<!determining )homestead|dower|curtesy|marital rights|spousal (?:waiver|consent|joinder)"],
  ["at death", "transfer on death~|transfer-on-death~|deed (?:up)?on death|tod|todd|non-?probate transfer|beneficiary deed|lady bird~|ladybird~|enhanced life estate~"],
  ["death", "heirship|heirs|descent|death|intesta~|probate|distribut~|escheat~|devise|survivorship affidavit|affidavit of survivorship|surviving~|will|small (?:estate|value)~|terminat~ …joint tenancy|joint tenancy terminat~|judgment of possession|certificate of transfer"],
  ["conveys", "divorce|dissolution of marriage|(?:judgment|decree) of dissolution|quiet title|(?:judgments?|decree|order) …title|court (?:order|decree|judgment)|vendor'?s lien deed|lease and release|(?:durable|perpetual) lease|partition~|in trust|into trust|(?:property|family|marital|divorce|separation) …agreement"],

  // The owner's land, passed on by somebody else.
  ["forced", "foreclos~|sheriff~|constable~|marshal~|referee~|commissioner~|master'?s deed|tax (?:deed|sale|title|collector)~|collector~|treasurer~|execution|levy|power of sale|deed under power|mortgagee'?s deed|public trustee'?s deed|auditor~|forfeiture|upon sale|substitute trustee~|certificate of title|taking|condemnation|eminent domain"],

  // Debts, and their end.
  ["keeps", `${DEBT}|security instrument|reconvey~|satisfaction|discharge|financing statement|ucc|subordination|assumption of|attachment|line of credit|fixture filing|pledge|estoppel~|assessments?`],

  // A use of the land, or what is in it and on it.
  ["keeps", "easements?|rights?[ -]of[ -]way|right of entry|grant of …rights?|pipe ?lines?|(?:pole|power|transmission|telephone|sewer|water) lines?|encroachment|dedication|(?<!surface |all |of )rights(?! of survivorship)|trees|pews?|privileges?|sand and gravel|gravel deed|corridors?|leases?|leasehold|subleases?|licen[cs]e|minerals?|oil|gas|royalty|coal|timber|stumpage|water rights?|air rights?|development rights|flowage|mining claim|(?<!deed.*|claim.*|warranty )covenants?(?! deed)|restrictions?|restrictive~|reservations?|beneficial interests?"],
  ["later", "contracts?|bonds? for (?:a )?(?:deed|title)|title bond|(?:vendee|purchaser)'?s interest|options?|right of first (?:refusal|offer)|offers? to|earnest money|escrow instructions|installment~|agreements? (?:for deed|for sale|to sell|to convey|of sale)|(?:purchase|sales?) …agreements?"],

  ["releases", "interspousal|releases?|redemption|redeemed|assignment"],
  ["keeps", "agreements?|adjustments?|plans?|plats?|replats?|subdivision|surveys?|maps?|master deed|declaration~|maintenance|upkeep|affidavit~|memorandum~|ordinance|zoning~|variance|permits?|groundwater|waivers?|tenancy terminat~|applications?|statement of account|disclosure~|annexation|vacation of|certificate of occupancy|bill of sale|guaranty|(?:performance|surety) bond|promissory note|complaint|summons|dismissal|marriage~|division order"],
];

const ROWS = TYPES.map(([effect, words]) => {
  const phrases = words.replaceAll("~", "[a-z']*").replaceAll("…", "(?:.* )?").replaceAll(" ", "\\s+");
  return { effect, words: new RegExp(`(?<![a-z])(?:${phrases})(?![a-z])`, "i") };
});

/** What follows these words says how a deed conveys, not what it is: "Warranty Deed with Vendor's Lien". */
const HOW =
  /\s*\b(?:with|without|in (?:lieu|fulfill?ment|satisfaction|full|performance|consideration)|subject to|reserving|excepting|retaining|pursuant|save and except)\b.*$|(?<=\bdeed)\s*(?:\band\b|[-–,(/]\s*(?:[\w']+\s+){0,3}(?:reserv|except|vendor|lien)).*$/i;

/** The kinds say it where the type doesn't. */
const KINDS = new Map<unknown, Effect>([
  ["plan", "keeps"],
  ["probate", "death"],
  ["will", "death"],
  ["foreclosure", "forced"],
  ["tax", "forced"],
]);

/** A chain holds many instruments of few types. */
const known = new Map<string, Effect>();

export function effectOf(event: EventRecord): Effect {
  const type = textOf(instrumentOf(event).type);
  const byKind = KINDS.get(event.kind);
  if (!type) return byKind ?? (conveysNoLand(event) ? "keeps" : "conveys");
  let effect = known.get(type);
  if (!effect) {
    if (known.size === 1000) known.clear();
    known.set(type, (effect = read(type)));
  }
  if (effect !== "conveys") return effect;
  return byKind ?? (leavesTheSurface(event) ? "keeps" : effect);
}

/** Whether it ends a debt or a use of the land, so that its grantee is the owner. */
export const givesBack = (event: EventRecord): boolean =>
  /releas|satisf|discharg|reconvey|cancel|terminat|surrender|redempt/i.test(textOf(instrumentOf(event).type));

/** Whether a survivor records that the land is theirs alone: the index names them on both sides. */
export const tellsOfSurvivor = (event: EventRecord): boolean =>
  effectOf(event) === "death" && /surviv|joint tenan/i.test(textOf(instrumentOf(event).type));

function read(type: string): Effect {
  const deed = type.replace(HOW, "") || type;
  return ROWS.find(({ words }) => words.test(deed))?.effect ?? "conveys";
}
