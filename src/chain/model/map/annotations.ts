/** Deeds' quoted words and the features of the map they name. */
import { isRecord } from "../../../base";
import type { ChainGraph, EventNode, Evidence, Fields, Wording } from "../../types";
import { instrumentOf, isId, LINKS, TARGET_KINDS } from "../document";
import { addTo } from "../groups";
import { entriesIn } from "../issues";
import { isOneOf, list, textOf } from "../text";

/**
 * Errors and warnings have the same type, so the compiler won't notice if the two are passed in
 * the wrong order.
 */
type Tell = (ref: string, message: string) => void;

/** One document's annotations, checked while its chain is built. */
export function checkAnnotations(annotations: unknown, ref: string, error: Tell, warn: Tell): void {
  // New for each call, so an id has to be unique within its document only.
  const seen = new Set<string>();
  entriesIn(annotations, error, ref, '"annotations" must be a list.').forEach((entry, at) => {
    const id = isRecord(entry) ? textOf(entry.id) : "";
    // An entry without an id is called by its place in the list, from 1.
    const own = `${ref} annotation ${id || at + 1}`;
    // Leaves this entry and goes on to the next. The bad id isn't put in `seen`, so two entries "a
    // b" are each told of their form and not as duplicates.
    if (!isRecord(entry) || !isId(id)) {
      error(own, "Annotation ids are letters, digits, - or _.");
      return;
    }
    if (seen.has(id)) error(own, "Duplicate annotation id.");
    seen.add(id);
    checkPlace(entry, own, error, warn);
    checkTarget(entry.target, own, error, warn);
    // A missing or empty certainty is fine: `wordingOf` reads it as "direct", as it does an
    // unknown one after this warning.
    if (entry.certainty && !isOneOf(LINKS, entry.certainty)) {
      warn(own, `Unknown certainty "${textOf(entry.certainty)}" (known: ${LINKS.join(", ")}).`);
    }
  });
}

function checkPlace({ page, quote, rects }: Fields, ref: string, error: Tell, warn: Tell): void {
  // `Number.isInteger` converts nothing, so the text "1" is refused as well as 0 and 1.5.
  if (!Number.isInteger(page) || (page as number) < 1) error(ref, '"page" must be a page number (1 or more).');
  // Any array of `rects` will do here, even an empty or malformed one; its form is judged
  // separately below. A quote of blanks counts as none.
  if (!(typeof quote === "string" && /\S/.test(quote)) && !Array.isArray(rects)) {
    error(ref, 'Needs the exact "quote" from the page (or "rects" for a scan with no text).');
  }
  if (rects !== undefined && rects !== null && !goodRects(rects)) {
    warn(ref, '"rects" should be a list of [x0, y0, x1, y1] boxes (fractions of the page); they are ignored.');
  }
}

/**
 * An empty list passes. Only the form is looked at, four finite numbers to a box, not whether they
 * lie between 0 and 1.
 */
export function goodRects(value: unknown): boolean {
  const isBox = (box: unknown) => Array.isArray(box) && box.length === 4 && box.every(Number.isFinite);
  return Array.isArray(value) && value.every(isBox);
}

function checkTarget(target: unknown, ref: string, error: Tell, warn: Tell): void {
  const kinds = () => TARGET_KINDS.join(", ");
  if (!isRecord(target) || typeof target.kind !== "string" || !target.kind) {
    error(ref, `target.kind must be ${kinds()}.`);
    return;
  }
  // No return here: a kind from elsewhere is kept, and its ids must still be good.
  if (!isOneOf(TARGET_KINDS, target.kind)) {
    warn(ref, `Unknown target kind "${target.kind}" (known: ${kinds()}); kept as it is.`);
  }
  const ids = list(target.ids);
  // The length is tested on its own because `every` is true of an empty list.
  if (ids.length === 0 || !ids.every((id) => typeof id === "string" && id)) {
    error(ref, "target.ids must list the map feature ids.");
  }
}

export interface TargetedWords {
  /** The document's place among the deed's, from 1. */
  document: number;
  annotation: Fields;
  /**
   * The ids are already text here, while `annotation.target` still holds them as the file has
   * them.
   */
  target: Fields & { ids: readonly string[] };
}

/** A deed's annotations that name something, in the order of its documents. */
export function targetedWords(documents: unknown): TargetedWords[] {
  // The place is counted before unusable entries drop out, so after a null first entry the next
  // document is still number 2.
  return list(documents).flatMap((entry, at) =>
    list(isRecord(entry) ? entry.annotations : null).flatMap((annotation) => {
      if (!isRecord(annotation) || !isRecord(annotation.target)) return [];
      const ids = list(annotation.target.ids).map(textOf);
      return { document: at + 1, annotation, target: { ...annotation.target, ids } };
    }),
  );
}

/** Whether any of a deed's words are tied to a feature of the map. */
export function isTiedToMap(documents: unknown): boolean {
  // The kind "name" is left out, since it points at a person and not at something drawn.
  return targetedWords(documents).some(({ target }) => ["monument", "line", "parcel"].includes(textOf(target.kind)));
}

interface DatedWording {
  wording: Wording;
  event: EventNode;
}

/** What the deeds say of one feature. */
export function evidence(graph: ChainGraph, kind: string, id: string): Evidence {
  return evidenceReader(graph, kind, id)(id);
}

/** `evidence` for many features of one kind, or for `only` one: the chain is gone through once. */
export function evidenceReader(graph: ChainGraph, kind: string, only?: string): (id: string) => Evidence {
  const byId = new Map<string, DatedWording[]>();
  for (const event of graph.events.values()) {
    for (const words of targetedWords(event.src.documents)) {
      if (words.target.kind !== kind) continue;
      // The set keeps an annotation that lists an id twice from being counted as two wordings.
      for (const id of new Set(words.target.ids)) {
        // A reader made for `only` one id gives empty evidence for any other.
        if (only !== undefined && id !== only) continue;
        addTo(byId, id, { wording: wordingOf(event, words), event });
      }
    }
  }
  return (id) => {
    // Oldest first, by `key` and then `seq`. The sort is stable, so words of one deed stay in the
    // order of its documents.
    const found = (byId.get(id) ?? []).sort((a, b) => a.event.key - b.event.key || a.event.seq - b.event.seq);
    const all = found.map(({ wording }) => wording);
    // `toSorted` leaves the stored list alone. Sorting it in place by worth would let a second
    // call for the same id return one deed's words in another order.
    return { kind, id, original: all[0] ?? null, best: found.toSorted(byWorth)[0]?.wording ?? null, all };
  };
}

/** The most definite words first; among those a call's figures, words for this feature alone, and the newest deed. */
function byWorth(a: DatedWording, b: DatedWording): number {
  // A lower place in `LINKS` is better. `wordingOf` lets through only certainties from that list
  // or "direct".
  const rank = ({ wording }: DatedWording) => (LINKS as readonly string[]).indexOf(wording.certainty);
  // Looks for digits or a degree sign, so "99 feet" gives 0 but "six rods" gives 1.
  const vague = ({ wording }: DatedWording) => (/[0-9°]/.test(wording.quote) ? 0 : 1);
  // A difference of 0 falls through to the next test. The last two subtract the other way round,
  // to put the newest first: 1910 beats 1900 only when all else is equal.
  return (
    rank(a) - rank(b) ||
    vague(a) - vague(b) ||
    a.wording.ids.length - b.wording.ids.length ||
    b.event.key - a.event.key ||
    b.event.seq - a.event.seq
  );
}

function wordingOf({ id, date, src }: EventNode, { document, annotation, target }: TargetedWords): Wording {
  const instrument = instrumentOf(src);
  // `page` is where the instrument is recorded and `docPage` the page within the document. The
  // cast checks nothing; `checkPlace` is what reports a bad page. The ids are copied, so changing
  // a wording's list leaves the target's as it was.
  return {
    event: id,
    date,
    signed: textOf(instrument.signed),
    type: textOf(instrument.type) || textOf(src.kind) || "deed",
    book: textOf(instrument.book),
    page: textOf(instrument.page),
    docket: textOf(instrument.docket),
    document,
    annotation: textOf(annotation.id),
    docPage: annotation.page as number,
    quote: textOf(annotation.quote),
    certainty: isOneOf(LINKS, annotation.certainty) ? (annotation.certainty as string) : "direct",
    note: textOf(annotation.note),
    ids: [...target.ids],
  };
}
