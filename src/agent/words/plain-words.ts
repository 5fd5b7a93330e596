import { RULES, SURVEY } from "./plain-rows";
import type { PlainWords } from "./types";

/** The agent's words as its owner reads them: without its tools, its files, and its notes to itself. */
export const CorvanePlainWords: PlainWords = { plain: (text) => plainly(text).text, plainly };

const NOTE_TO_ITSELF = /["'`(["“‘]?\bFor you only, never to quote or name to the user:/i;

function plainly(text: string): { text: string; leaks: string[] } {
  if (typeof text !== "string" || !text) return { text, leaks: [] };
  const leaks: string[] = [];
  const kept: string[] = [];
  let isHidden = false; // a note to itself goes on to the next empty line

  for (const line of text.split("\n")) {
    if (isHidden && !isAction(line)) {
      if (line.trim()) {
        leaks.push(line.trim());
        continue;
      }
      isHidden = false;
    }
    const note = line.search(NOTE_TO_ITSELF);
    if (note >= 0) {
      leaks.push(line.slice(note).trim());
      isHidden = true;
    }
    const own = note >= 0 ? line.slice(0, note).trimEnd() : line;
    if (own || note < 0) kept.push(lineCleaned(own, leaks));
  }
  return { text: kept.join("\n"), leaks };
}

/** A line for the page to act on, which nobody reads. */
function isAction(line: string): boolean {
  const text = line.trim();
  return text.startsWith("MEDIA:") || /^CORVANE:\s*\{.*\}$/.test(text);
}

// Left whole: addresses, files handed over, and long unbroken runs such as encoded data, which take too long to search.
const IN_ADDRESS = "[^\\s<>()[\\]`'\"]";
const WHOLE = new RegExp(
  [
    `https?://${IN_ADDRESS}+`,
    "MEDIA:\\S+",
    "\\S{400,}",
    `(?<![\\w@./-])(?:[A-Za-z0-9-]+\\.)+(?:com|org|net|gov|us|edu|io|info)\\b(?:/${IN_ADDRESS}*)?`,
  ].join("|"),
  "g",
);

function lineCleaned(line: string, leaks: string[]): string {
  if (isAction(line)) return line;
  let cleaned = "";
  let at = 0;
  for (const { 0: whole, index } of line.matchAll(WHOLE)) {
    cleaned += pieceCleaned(line.slice(at, index), leaks) + whole;
    at = index + whole.length;
  }
  return cleaned + pieceCleaned(line.slice(at), leaks);
}

let rules: RegExp | null = null;

function rulesOnce(): RegExp {
  rules ??= new RegExp(RULES.map(([pattern]) => `(${pattern})`).join("|"), "g");
  rules.lastIndex = 0;
  return rules;
}

function pieceCleaned(piece: string, leaks: string[]): string {
  // Code that is a command or a file of the agent's is no code once it is said plainly.
  const spans = piece.replace(/`([^`\n]+)`/g, (span, code: string) =>
    rulesOnce().test(code) ? swap(code, leaks) : span,
  );
  return swap(spans, leaks);
}

const SURVEYED = new RegExp(`\\b${SURVEY}\\b[^.\\n]*$`, "i");
const OWN_ARTICLE = /(?<!\w)(The|the|An|an|A|a|This|this|That|that|My|my|Your|your|Its|its)[ \t]+$/;

function swap(piece: string, leaks: string[]): string {
  let swapped = "";
  let at = 0;
  let last = ""; // the newest letter before `at` that is no blank
  for (const match of piece.matchAll(rulesOnce())) {
    const [found] = match;
    const { index } = match;
    if (/rebas/i.test(found) && SURVEYED.test(piece.slice(Math.max(0, index - 40), index))) continue;
    leaks.push(found.trim());
    let words = RULES[match.findIndex((group, i) => i > 0 && group !== undefined) - 1]![1];
    let before = piece.slice(at, index);
    let replaced = found;
    const article = words.startsWith("my ") && OWN_ARTICLE.exec(before);
    if (article) {
      before = before.slice(0, article.index);
      replaced = article[1]!;
    }
    last = before.trimEnd().at(-1) ?? last;
    const begins = last === "" || ".!?".includes(last);
    if (begins && /^[A-Z]/.test(replaced)) words = words.charAt(0).toUpperCase() + words.slice(1);
    swapped += before + words;
    last = words.at(-1)!;
    at = index + found.length;
  }
  return jobsNamed(swapped + piece.slice(at), leaks);
}

/** A helper's job is named after its parcel, as the assessor's map has it. */
const jobsNamed = (text: string, leaks: string[]): string =>
  text.replace(/\bSH(\d+[A-Za-z]?)-(\d+[A-Za-z]?(?:-\d+)?)\b/g, (job, map: string, lot: string) => {
    leaks.push(job);
    return `Map ${map} Lot ${lot}`;
  });
