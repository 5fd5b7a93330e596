/** Where a lot's own deeds recite a deed on another lot as the source of their land. */
import { isRecord } from "../../../base";
import type { ChainDoc, RecitalFound } from "../../types";
import { bpKey } from "../research/listed-deeds";
import { list, textOf } from "../text";
import { skillGaps } from "../words/gap-tool";
import { envTextDirs } from "../words/reason-quotes";
import { sentencesOf } from "../words/sentences";

const QUOTE_LENGTH = 260;

const SAME_LAND =
  /\b(?:being\s+(?:the\s+)?(?:same|a\s+part|part|a\s+portion|portion|all)|same\s+premises|premises\s+conveyed|meaning\s+and\s+intending)\b/i;

export function ownRecitalsOf(doc: ChainDoc, lot: string, held: string, file?: string | null): RecitalFound[] {
  const tool = skillGaps();
  if (tool) return tool.ownRecitals(file ?? null, doc, lot, held, { text: envTextDirs() });

  const events = list(doc.events).filter(isRecord);
  const { book, page } = events.find(({ id }) => id === held)?.instrument ?? {};
  if (!book || !page) return [];
  const ofLot = events.filter(({ line }) => textOf(line) === textOf(lot));
  const ids = new Set(ofLot.map(({ id }) => id));
  const key = `${bpKey(book)}/${bpKey(page)}`;

  const found: RecitalFound[] = [];
  for (const recital of list(doc.recitals)) {
    if (!isRecord(recital) || !ids.has(recital.event!) || textOf(recital.key) !== key) continue;
    const where = `recital record, page ${textOf(recital.page)}`;
    found.push({ event: recital.event!, where, quote: textOf(recital.quote).slice(0, QUOTE_LENGTH) });
  }
  const cited = citationOf(textOf(book).trim(), textOf(page).trim());
  for (const { id, description } of ofLot) {
    for (const sentence of sentencesOf(textOf(description), true).map((words) => words.trim())) {
      if (!cited.test(sentence) || !SAME_LAND.test(sentence)) continue;
      found.push({ event: id, where: "description", quote: sentence.slice(0, QUOTE_LENGTH) });
    }
  }
  return found;
}

/** "Book 214 at Page 37", "Bk. 214, p. 37", "214/37". */
function citationOf(bookText: string, pageText: string): RegExp {
  const [book, page] = [literal(bookText), literal(pageText)];
  return new RegExp(
    `\\b(?:book|bk\\.?|vol\\.?|volume\\.?|liber)\\s*${book}\\b[\\s,]*(?:at\\s*)?(?:page|pg\\.?|p\\.?)\\s*${page}\\b` +
      `|\\b${book}\\s*[-/]\\s*${page}\\b`,
    "i",
  );
}

const literal = (text: string) => text.replace(/[\\^$.*+?()[\]{}|]/g, "\\$&");
