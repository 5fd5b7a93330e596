import { counted } from "../../base";
import { esc } from "./escape";
import type { TurnAccount } from "./types";

let opensFolds = false;

/** Whether folds start open; afterwards each is the reader's. */
export function setFoldsOpen(on: boolean): void {
  opensFolds = on === true;
}

/** `isOpen` absent: as folds start by default. `body` is markup. */
export function fold(kind: string, label: string, body: string, isOpen = opensFolds): string {
  const open = isOpen ? " open" : "";
  return `<details class="gc-blk ${kind}"${open}><summary>${label}</summary><div class="gc-blk-body">${body}</div></details>`;
}

export const opensByDefault = (): boolean => opensFolds;

const SIGNS: ReadonlyMap<unknown, string> = new Map([
  ["ok", "✓"],
  ["warn", "!"],
  ["next", "→"],
  ["dot", "·"],
  ["dim", "·"],
]);

/** What the agent did, by the server's own records. */
export function accountHTML(account: TurnAccount | null | undefined, open?: boolean): string {
  if (!Array.isArray(account?.lines) || !account.lines.length) return "";
  const lines = account.lines
    .filter((line) => String(line?.t ?? "").trim())
    .map(({ m, t }) => {
      const mark = SIGNS.has(m) ? m : "dot";
      const sign = `<span class="gc-acct-k" aria-hidden="true">${SIGNS.get(mark)}</span>`;
      return `<li class="gc-acct-${mark}">${sign}<span>${esc(t)}</span></li>`;
    });
  const list = `<ul class="gc-steps gc-acct">${lines.join("")}</ul>`;
  return fold("steps gc-acct-blk", foldLabel(account.steps, account.seconds), list, open);
}

export function foldLabel(steps?: number, seconds?: number): string {
  const count = whole(steps);
  const length = typeof seconds === "number" && seconds >= 0 && spanWords(seconds);
  return ["What Merro did", count > 0 && counted(count, "step"), length].filter(Boolean).join(" · ");
}

/** A duration in the chat's words: "2 min 5 s", "1 h 1 min". */
export function spanWords(seconds: number): string {
  const all = whole(seconds);
  const minutes = Math.floor(all / 60);
  if (!minutes) return `${all} s`;
  if (minutes < 60) return all % 60 ? `${minutes} min ${all % 60} s` : `${minutes} min`;
  const hours = Math.floor(minutes / 60);
  return minutes % 60 ? `${hours} h ${minutes % 60} min` : `${hours} h`;
}

const whole = (value: unknown): number => Math.max(0, Math.round(Number(value))) || 0;
