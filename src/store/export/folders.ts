/**
 * Takes the folders of a computer or server out of a text and leaves the files' names. Folders' names may hold spaces, so
 * a path can't be told from the words around it by one pattern: each run of folders is read here, once, from its root.
 */
import { EXTENSION, IN_SYSTEM_FOLDER, NOT_NAME } from "./characters";

interface Root {
  /** Where a path may begin. */
  pattern: RegExp;
  separator: RegExp;
  /** With fewer folders it is no path, unless a file's name follows. */
  least: number;
  /** The fewest folders even before a file's name. */
  fewest?: number;
  /** Deeds write words and numbers between slashes too: only a file's name or a system's folder makes it a path. */
  doubtful?: boolean;
}

const BACK = /\\/;
const SLASH = /\//;
const ROOTS: readonly Root[] = [
  { pattern: /(?<![\w.:/\\~-])[A-Za-z]:\\+/g, separator: BACK, least: 2 },
  { pattern: /(?<![\w\\]|\b[A-Za-z]:)\\{2,}/g, separator: BACK, least: 1 },
  { pattern: /(?<![\w.:/\\~-])\\/g, separator: BACK, least: 2 },
  { pattern: /(?<![\w:/\\])\/\//g, separator: SLASH, least: 2, fewest: 2 },
  { pattern: /\bfile:\/{1,3}(?:[a-z]:\/)?/gi, separator: SLASH, least: 1 },
  { pattern: /(?<![\w.:/\\~-])~(?:[A-Za-z_][\w.-]*)?\//g, separator: SLASH, least: 1 },
  { pattern: /(?<![\w.])(?:\.\.[/\\])+/g, separator: /[/\\]/, least: 1 },
  // "/s/J.P. Howe" is a signature, though it reads like a file in a folder.
  { pattern: /(?<![\w./\\~-])\/(?![sS]\/)|(?<![\w.:/\\~-])[A-Za-z]:\//g, separator: SLASH, least: 1, doubtful: true },
];

export function withoutFolders(text: string): string {
  if (!/[/\\]/.test(text)) return text;
  return ROOTS.reduce(withoutRoot, text);
}

function withoutRoot(text: string, root: Root): string {
  const { pattern } = root;
  let kept = "";
  let from = 0;
  pattern.lastIndex = 0;
  for (let match = pattern.exec(text); match; match = pattern.exec(text)) {
    const start = match.index;
    const run = readRun(text, start + match[0].length, root.separator);
    const end = endOfPath(text, start, run, root);
    if (end > start) {
      kept += text.slice(from, start);
      from = end;
    }
    // Nothing inside a run begins a run of its own.
    pattern.lastIndex = Math.max(run.end, end);
  }
  return from ? kept + text.slice(from) : text;
}

/** Where what is removed ends; the start itself when nothing is. */
function endOfPath(text: string, start: number, run: Run, root: Root): number {
  const whole = afterHomeUser(text, run.end);
  if (run.folders >= (root.fewest ?? 1) && isFileAt(text, whole)) return whole;
  if (run.short < root.least) return start;
  const end = afterHomeUser(text, run.shortEnd);
  const isPath = !root.doubtful || isFileAt(text, end) || IN_SYSTEM_FOLDER.test(text.slice(start, run.shortEnd));
  return isPath ? end : start;
}

interface Run {
  /** How many folders follow the root, and where the last one's separator ends. */
  folders: number;
  end: number;
  /** The same up to the first folder whose name is longer than names are. */
  short: number;
  shortEnd: number;
}

const MOST_WORDS = 8;
const WORD = new RegExp(`[^${NOT_NAME}]+`, "y");
/** A word that ends as a file's name does is no folder. It is read on to its very end: "a:b.pdf" is one too. */
const TO_WORDS_END = /[^\s\\/]*/y;
const ENDS_AS_FILE = new RegExp(`${EXTENSION}$`);

function readRun(text: string, start: number, separator: RegExp): Run {
  const run: Run = { folders: 0, end: start, short: 0, shortEnd: start };
  let words = 0;
  for (let at = start; ; ) {
    const end = matchEnd(WORD, text, at);
    if (end < 0 || isFilesWord(text, at)) return run;
    words++;
    at = end;
    // Logs write each separator twice.
    while (separator.test(text[at] ?? "")) at++;
    if (at > end) {
      if (words <= MOST_WORDS && run.short === run.folders) {
        run.short++;
        run.shortEnd = at;
      }
      run.folders++;
      run.end = at;
      words = 0;
    } else if (text[at++] !== " ") {
      return run;
    }
  }
}

function matchEnd(pattern: RegExp, text: string, at: number): number {
  pattern.lastIndex = at;
  return pattern.test(text) ? pattern.lastIndex : -1;
}

function isFilesWord(text: string, at: number): boolean {
  const end = matchEnd(TO_WORDS_END, text, at);
  const isLast = end === text.length || /\s/.test(text[end]!);
  return isLast && ENDS_AS_FILE.test(text.slice(Math.max(at, end - 9), end));
}

const HOMES = ["home", "Home", "HOME", "users", "Users", "USERS"];
const HOME_BEFORE = new RegExp(`[/\\\\](?:${HOMES.join("|")}|[Dd]ocuments and [Ss]ettings)[/\\\\]{1,2}$`);
const USER = /[\w$-]+(?:\.[\w$-]+)*(?![\w$\-/\\]|\.[\w$\-/\\])/y;

/** Past the user's name that ends a path to a home folder. */
function afterHomeUser(text: string, at: number): number {
  if (!HOME_BEFORE.test(text.slice(Math.max(0, at - 26), at))) return at;
  const end = matchEnd(USER, text, at);
  return end < 0 ? at : end;
}

const HAS_EXTENSION = new RegExp(EXTENSION);

function isFileAt(text: string, start: number): boolean {
  let at = start;
  for (let words = 0; words < MOST_WORDS; words++) {
    const end = matchEnd(WORD, text, at);
    if (end < 0) return false;
    if (HAS_EXTENSION.test(text.slice(at, end))) return true;
    if (text[end] !== " ") return false;
    at = end + 1;
  }
  return false;
}
