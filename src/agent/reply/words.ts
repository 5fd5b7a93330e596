import { CorvanePlainWords } from "../words/plain-words";
import { fold, opensByDefault } from "./account";
import { stripActions } from "./actions";
import { esc } from "./escape";
import { stripMedia } from "./files";
import { md } from "./markdown";
import { segments } from "./segments";
import { showsThinking } from "./stream";
import type { ProjectLinker } from "./types";

let refs: (() => ProjectLinker) | null = null;

/** What gives the open project's linker; anything but a function ends that. */
export function setRefs(given: (() => ProjectLinker) | null): void {
  refs = typeof given === "function" ? given : null;
}

/** The agent's words as the owner reads them. `isLive`: more of them are on their way. */
export function wordsHTML(text: string, isLive: boolean): string {
  const all = segments(text, isLive);
  return all
    .map(({ type, text: inner, open = false }, i) => {
      if (type === "text") return isLive && i === all.length - 1 ? stretch(inner, linkerNow()) : keptStretch(inner);
      if (type === "think") return inner.trim() || open ? thoughts(inner, open) : "";
      const label = type === "tool_call" ? "Tool call" : "Tool result";
      return fold("tool", label, `<pre>${esc(inner.trim())}</pre>`);
    })
    .join("");
}

/** What the agent thought, in the trainer edition. */
export function thoughts(text: string, isLive: boolean): string {
  if (!showsThinking()) return "";
  const body = `<div class="gc-md">${md(text)}</div>`;
  return fold("think", isLive ? "Thinking…" : "Thinking", body, isLive || opensByDefault());
}

function stretch(text: string, linker: ProjectLinker | null): string {
  const words = plain(stripActions(stripMedia(text)));
  if (!words.trim()) return "";
  try {
    return `<div class="gc-md">${md(words, linker)}</div>`;
  } catch {
    return `<div class="gc-md">${md(words)}</div>`; // a project half loaded links nothing
  }
}

/** What ends a link's words, with the address; a table's cell; and words in bold or italics. */
const CLOSING = /\]\((?:[^\s()]|\([^\s()]*\))+\)|(?<=\S)\||(?<=[^\s/*])\*{1,3}(?=[.,;:!?)|\]]{0,3}(?:\s|$))/g;

/** A blank that nobody writes. */
const GAP = "\u205F";
const MARKED = /\u205F(?:\uE000(\d+)\uE001)?/g;

/**
 * The text in plain words, its markup whole. A link's address is followed, not read. And a path or a command goes up to
 * the next blank, so one stands before what closes the markup around it meanwhile.
 */
function plain(text: string): string {
  if (/[\u205F\uE000]/.test(text)) return CorvanePlainWords.plain(text);
  const links: string[] = [];
  const marked = text.replace(CLOSING, (closing) =>
    closing.startsWith("]") ? `${GAP}\uE000${links.push(closing) - 1}\uE001` : GAP + closing,
  );
  return CorvanePlainWords.plain(marked).replace(MARKED, (_, link) => links[link] ?? "");
}

function linkerNow(): ProjectLinker | null {
  try {
    return refs?.() ?? null;
  } catch {
    return null; // there is no project, or one half loaded
  }
}

/**
 * An Auto job's one reply holds every turn, and is drawn again at each frame while it grows. What has ended is drawn once
 * for each linker.
 */
const drawn = new WeakMap<object, Map<string, string>>();
const UNLINKED = {};
const MOST_KEPT = 2000;

function keptStretch(text: string): string {
  const linker = linkerNow();
  const kept = drawn.get(linker ?? UNLINKED) ?? new Map<string, string>();
  drawn.set(linker ?? UNLINKED, kept);
  let html = kept.get(text);
  if (html === undefined) {
    html = stretch(text, linker);
    if (kept.size >= MOST_KEPT) kept.clear();
    kept.set(text, html);
  }
  return html;
}
