/** Instruments by which no land is sold: agreements, leases and releases, and land that the public takes. */
import type { EventRecord } from "../../types";
import { textOf } from "../text";

const NO_LAND =
  /\b(?:agreements?|release of (?:damages?|claims?|all claims|liability|rights? of action)|upkeep|maintenance|licence|license|lease|discharge|power of attorney|affidavit|subordination|declaration of (?:covenants|restrictions|condominium))\b/i;

/** Takings stay in the chain, since they may shift a boundary. */
const TAKING =
  /\b(?:taking|taken|eminent domain|condemn\w*|location of (?:the )?(?:property|lands?|premises) taken)\b/i;

const HOW_MUCH =
  "(?:(?:all|any|every|an?|the|of|in|to|and|my|our|his|her|their|its|said|certain|right|title|interest|undivided|perpetual|exclusive|permanent|full|one-?(?:half|third|fourth|quarter|eighth)|half|\\(?\\d+/\\d+\\)?)[\\s,]+)*";
const MINERAL = "(?:oil|gas|coal|minerals?|petroleum|hydrocarbons|ores?|timber|trees|royalty|royalties)";
const MINERALS = `${MINERAL}(?:[\\s,]+(?:and|or|other|merchantable|standing|rights?|interests?|${MINERAL}))*`;
/** "The Coal Creek farm" is land: the words go on to say where the coal lies. */
const WHERE =
  "(?:in|on|under|upon|within|beneath|lying|underlying|growing|that|(?:(?!except|reserv)[^\\s,]+\\s+){1,6}?in\\s+and\\s+under)";
const WAY = "(?:easement|right[\\s-]of[\\s-]way)[\\s,]+(?:\\S+\\s+){0,6}?(?:over|across|through|for)";
const IN_THE_LAND = new RegExp(`^\\s*${HOW_MUCH}(?:${MINERALS}[\\s,]+${WHERE}|${WAY})\\b`, "i");

/** "Her right of dower", "All her dower interest in Lot 4"; but "the dower tract" is land. */
const DOWER = new RegExp(
  "^\\s*(?:(?:all|any|her|his|the|widow's|inchoate|right|title|interest|estate|claim|homestead and|of|to|in|by way|releases?)[\\s,]+)*" +
    "(?:dower|curtesy)(?:\\s+(?:interest|right|claim|estate|in|to|and)\\b|\\W*$)",
  "i",
);

/** "To secure two notes", "As security for $500"; but "VL TO SECURE NOTE" is the seller's, and "to secure to his daughter a home" none. */
const DEBT =
  /^\W*(?:to secure|as security for|as collateral for)\W+(?:\w+\W+){0,3}?(?:\$|(?:re)?payment|debts?|indebtedness|loan|notes?|bonds?|creditors?\b)/i;

export function isTaking(event: EventRecord): boolean {
  return kindOf(event) !== "merger" && readsAsTaking(event);
}

/** An agreement, a lease, a release: an instrument between owners by which no land passes. */
export function conveysNoLand(event: EventRecord): boolean {
  if (kindOf(event) !== "other" || readsAsTaking(event)) return false;
  return NO_LAND.test(typeOf(event)) || NO_LAND.test(firstClause(event, /[.;]/));
}

/** Whether a deed's words begin with what is in the land, or with a use of it: "All the coal in and under …". */
export function leavesTheSurface({ description }: EventRecord): boolean {
  return typeof description === "string" && IN_THE_LAND.test(description);
}

/** Whether it speaks of what the law gives a widow in her husband's land: who owns the lot and sells it releases that, too. */
export const isDowerAlone = ({ description }: EventRecord): boolean => DOWER.test(textOf(description));

/** Whether a deed says that it secures a debt, as a mortgage does. */
export const securesDebt = ({ description }: EventRecord): boolean => DEBT.test(textOf(description));

/** As whoever read the deed notes it: "Conveys all: the same premises". */
export const saidToConveyAll = (event: EventRecord): boolean => /^\s*conveys\s+all\s*:/im.test(textOf(event.notes));

function readsAsTaking(event: EventRecord): boolean {
  return TAKING.test(typeOf(event) || firstClause(event, /[.;:]/));
}

const kindOf = (event: EventRecord) => event.kind || "deed";
const typeOf = (event: EventRecord) => textOf(event.instrument?.type);
const firstClause = (event: EventRecord, end: RegExp) => textOf(event.description).split(end, 1)[0]!;
