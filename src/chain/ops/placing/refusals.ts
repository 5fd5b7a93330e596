/** What the agent reads when a deed can't go on the line it was filed on: why, and what to do next. */
import { CHAIN_COMMAND, DEED_TOOL } from "../../agentwords";
import { bookAndPage, PLACED_BASES } from "../../model/placing";
import { textOf } from "../../model/text";
import type { ChainDoc, EventRecord } from "../../types";
import { findLine } from "../lookup";

/** A filing as refusals speak of it. */
export interface Filing {
  /** From the chain's command line, not on a deed's card: the ways to go on differ. */
  cli: boolean;
  /** The line's id. */
  line: string;
  /** The lot's id and name. */
  lot: string;
}

export function filingOf(doc: ChainDoc, event: EventRecord, how: string | undefined): Filing {
  const line = textOf(event.line);
  const name = textOf(findLine(doc, event.line)?.name);
  return { cli: how === "cli", line, lot: name && name !== line ? `${line} (${name})` : line };
}

/** A later deed is said to recite this one, and its own description on the record doesn't. */
export interface UnprovedRecital {
  event: EventRecord;
  /** The deed that the placing names. */
  named: EventRecord | undefined;
  candidates: readonly EventRecord[];
}

/** No deed of the line can have recited this one. */
export interface MisnamedRecital {
  sameAs: string | undefined;
  named: EventRecord | undefined;
  later: readonly EventRecord[];
}

const PLACE_WORDS =
  "<its words that put it on this lot: the street, its side, the frontage, the abutters, or the plan lot>";
const FIRST_WORDS =
  "<the deed's own words for its land: its street and the side of it, the frontage, the abutters, the plan lot, or its recital of the deed it came by, with that deed's book and page>";
const SAME_AS =
  '{"basis": "same as", "quote": "<the words of the deed on this line that recite this one as the same premises, with its book and page, as its description on the record says them>", "same_as": "<that deed>"}';
const PARCEL_WORDS = '"draw": {"lot": "<line>", "parcel": {"page": N, "quote": "<its words>"}}';

const placedFlag = (cli: boolean) => (cli ? "--placed" : '"placed"');
const elsewhere = (streets: string, land = "its land") =>
  `this deed's own words put ${land} on ${streets}, so file it on the lot where it lies, or on a line of its own until it's placed.`;

export function unprovedRecital(
  { cli, lot }: Filing,
  { event, named, candidates }: UnprovedRecital,
  streets: string,
): string {
  const one = named ?? (candidates.length === 1 ? candidates[0] : undefined);
  const ids = firstIds(candidates);
  const id = one ? one.id : "<that deed>";
  const its = one ? `${one.id}'s` : "its";
  const [book, page] = bookAndPage(event);
  const bp = book && page ? `Book ${book} Page ${page}` : "this deed";
  const described = textOf(one?.description).trim() !== "";

  const command = cli
    ? `${CHAIN_COMMAND} amend <file> --event ${id} --description "<${its} own words>"`
    : `send the card {"event": {"id": "${id}", "description": "<${its} own words>"}}, which ${DEED_TOOL} files as an amendment of ${id}`;
  const naming = named ? "" : `, with "same_as": "${id}" in ${placedFlag(cli)}`;
  const again = `then file this deed again as you did${naming}.`;
  const look = described
    ? `check ${its} description against its page text: if that text recites ${bp} as you quoted and the description on the record left it out, record its words in full: ${command}; ${again}`
    : `read ${its} page text, filing it first if it isn't filed, and record ${its} description from it: ${command}; ${again}`;
  const step = one ? look : `name the deed whose recital you quoted (${ids.join(" or ")}). R${look.slice(1)}`;
  const why = described
    ? `${id}'s description on the record doesn't recite ${bp} as the same premises`
    : one
      ? `${id} has no description on the record yet`
      : `no later deed on this line (${ids.join(", ")}) has a description on the record that recites it`;

  return (
    `Not now: lot ${lot} takes this deed on a later deed's recital of it as the same premises only when that deed's own description, on the record, recites it too, and ${why}. ` +
    `Next: ${step} If ${its} own words don't recite ${bp} as the same premises, that recital doesn't place it: ${elsewhere(streets)}`
  );
}

export function misnamedRecital(
  { cli, line, lot }: Filing,
  { sameAs, named, later }: MisnamedRecital,
  streets: string,
): string {
  const why = named
    ? `"same_as" names ${named.id}${named.date ? ` (${named.date})` : ""}, which is older than this deed, so its words can't recite it`
    : sameAs
      ? `"same_as" names ${sameAs}, and no deed on line ${line} has that id`
      : `no deed on line ${line} is as late as this one, so none of them can have recited it`;
  const step =
    later.length > 0
      ? `give "same_as" in ${placedFlag(cli)} the id of the later deed whose recital you quoted (${firstIds(later).join(" or ")}), or leave it out, and file this deed again.`
      : "file the deed whose recital you quoted on this line first, if its own words put it on this lot, then file this deed again as you did; if that deed is another lot's, this deed is that lot's too: file it there.";
  return (
    `Not now: lot ${lot} takes this deed on a later deed's recital of it as the same premises, and ${why}. ` +
    `Next: ${step} If no deed on this line recites it, ${elsewhere(streets)}`
  );
}

/** The placing quotes "a portion of" the land of a deed of the line. */
export function portionQuoted(
  { cli, line, lot }: Filing,
  event: EventRecord,
  whole: EventRecord,
  streets: string,
): string {
  const { book, page } = whole.instrument ?? {};
  const bp = book && page ? ` (Book ${book} Page ${page})` : "";
  const step = cli
    ? `${CHAIN_COMMAND} split <file> --from ${line} --new <the new lot's id> --date ${event.date || "<its date>"} with this deed's fields`
    : `this card with "new": "<the new lot's id>" and "from": "${line}" in its "event", in place of "line"`;
  return (
    `Not now: your quote takes "a portion of" ${whole.id}${bp}, so this deed's land is part of lot ${lot}, not the same premises, and a part of a lot is a lot of its own, split from it. ` +
    `Next: file it as that split: ${step}. If its land isn't part of ${whole.id}'s, ${elsewhere(streets, "it")}`
  );
}

export function otherStreets({ lot }: Filing, streets: string, lotStreets: string): string {
  return (
    `This deed's land is on ${streets}, and lot ${lot} is on ${lotStreets} by its own deeds and name: not this lot, whoever the parties are. ` +
    "File it on the lot where it lies, or on a line of its own until it's placed. " +
    `If it is this lot (a corner lot, or a street renamed), it's placed by words that show it: quote, in "placed", words naming this lot's street as well (the deed's, a plan's or the tax card's), or give the book and page of the deed on this lot that it repeats ("same as"). ` +
    "Otherwise ask the user, who can place it."
  );
}

export function onlyNameTies({ cli, lot }: Filing): string {
  const placed = `{"basis": "description", "quote": "${FIRST_WORDS}"}`;
  const how = cli
    ? `--placed '${placed}', or with ${DEED_TOOL} and its drawn calls.`
    : `"placed": ${placed}, its parcel words linked (${PARCEL_WORDS}), or its calls drawn ("draw").`;
  return (
    `Line ${lot} has no deed yet, and only a name ties this one to it (its grantor took a deed on another line). ` +
    `A name places no deed, on this line or any other: it is filed with its own words for where its land is, ${how} ` +
    "If no words of it say where its land is, it can't be filed yet: hold it, with this refusal, for a decision."
  );
}

export function notPlacedYet({ cli, lot }: Filing): string {
  const placed = `{"basis": "description", "quote": "${PLACE_WORDS}"}`;
  const bases = `(basis: ${PLACED_BASES.join(", ")})`;
  const recited = "where a deed on this line recites it as the same premises, give that recital,";
  const how = cli
    ? `${recited} --placed '${SAME_AS}'; otherwise say how you placed it, --placed '${placed}' ${bases}, or file it with ${DEED_TOOL} and its drawn calls.`
    : `${recited} "placed": ${SAME_AS}; otherwise draw its calls ("draw"), link its parcel words (${PARCEL_WORDS}), repeat a filed description ("draw": {"same_as": "<event>"}), or say how you placed it: "placed": ${placed} ${bases}.`;
  return (
    `Line ${lot} has deeds already. File this deed there because its land is that lot, not because a name continues: ${how} ` +
    "If you can't place it yet, file it on a line of its own until you can."
  );
}

export function onlyNames({ lot }: Filing): string {
  return (
    'The "placed" words are only names or nothing: a name continuing never places a deed. ' +
    `Quote the words that put it on lot ${lot}: its street, its side, the frontage, the abutters, or the plan lot.`
  );
}

export function acrossStreet(
  { lot }: Filing,
  street: string,
  side: string,
  other: EventRecord,
  otherSide: string,
): string {
  return (
    `This deed is on the ${side} side of ${street}, and ${other.id} on line ${lot} is on the ${otherSide} side: not the same land. ` +
    `File it on the lot on its own side of ${street}, or on a line of its own until it's placed.`
  );
}

const firstIds = (events: readonly EventRecord[]) => events.slice(0, 5).map((event) => event.id);
