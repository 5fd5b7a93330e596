import { MerroWorking } from "../progress/working";
import { accountHTML, spanWords } from "./account";
import { esc } from "./escape";
import { foldedSteps, liveSteps } from "./steps";
import type { ReplyMessage, ReplyStep, TurnAccount, TurnPart } from "./types";
import { thoughts, wordsHTML } from "./words";

const TYPING =
  '<span class="gc-typing" role="img" aria-label="Merro is responding"><span></span><span></span><span></span></span>';

/** A reply as markup that is safe to show. The same reply, switches and project always give the same. */
export function replyHTML(reply: ReplyMessage): string {
  const { streaming = false, stopped, error, parts } = reply;
  const body = parts?.length ? turns(reply, parts) : single(reply);
  return [
    body || (streaming && !MerroWorking ? TYPING : ""), // else the working card under the chat says it
    error ? `<div class="gc-err">${esc(error)}</div>` : "",
    stopped ? '<div class="gc-note">Stopped.</div>' : "",
  ].join("");
}

function single(reply: ReplyMessage): string {
  const { content, reasoning = "", steps = [], account, streaming = false } = reply;
  const did = whatItDid(reply, steps, account, streaming);
  return reasoned(reasoning, streaming && !content.trim()) + did + wordsHTML(content, streaming);
}

const reasoned = (text: string, isLive: boolean): string => (text.trim() ? thoughts(text, isLive) : "");

function whatItDid(
  { thinking = false, recovering = false }: ReplyMessage,
  steps: readonly ReplyStep[],
  account: TurnAccount | undefined,
  isLive: boolean,
): string {
  if (isLive) return liveSteps(steps, { thinking: thinking && !MerroWorking, recovering });
  return accountHTML(account) || foldedSteps(steps);
}

/** An Auto job's reply, turn by turn: each is a stretch of the reply's words, steps and reasoning. */
function turns(reply: ReplyMessage, parts: readonly TurnPart[]): string {
  const { content, steps = [], streaming = false } = reply;
  const { c0, s0 } = parts[0]!;
  const before = content.slice(0, c0);
  const first = s0 || before.trim() ? foldedSteps(steps.slice(0, s0)) + wordsHTML(before, false) : "";
  const sections = parts.map((part, i) => {
    const isLive = i === parts.length - 1 && streaming && !part.account;
    return section(reply, part, parts[i + 1], isLive);
  });
  return (first && `<section class="gc-turn">${first}</section>`) + sections.join("");
}

function section(reply: ReplyMessage, part: TurnPart, next: TurnPart | undefined, isLive: boolean): string {
  const { content, steps = [], reasoning = "" } = reply;
  const words = content.slice(part.c0, next?.c0);
  const thought = reasoned(reasoning.slice(part.r0, next?.r0), isLive && !words.trim());
  const did = whatItDid(reply, steps.slice(part.s0, next?.s0), part.account, isLive);
  return `<section class="gc-turn">${headOf(part, next)}${thought}${wordsHTML(words, isLive)}${did}</section>`;
}

function headOf({ turn, at, account }: TurnPart, next: TurnPart | undefined): string {
  const seconds = account?.seconds ?? (at && next?.at ? (next.at - at) / 1000 : -1);
  const began = at ? new Date(at) : null;
  const when = [
    began && formats().day.format(began),
    began && formats().time.format(began),
    seconds >= 0 && spanWords(seconds),
  ].filter(Boolean);
  return `<div class="gc-turn-h"><b>Turn ${esc(turn)}</b>${when.length ? ` <span>${esc(when.join(" · "))}</span>` : ""}</div>`;
}

let made: Record<"day" | "time", Intl.DateTimeFormat> | null = null;

/** Made once: a reply of many turns is drawn again at each frame. */
function formats() {
  made ??= {
    day: new Intl.DateTimeFormat(undefined, { day: "numeric", month: "short" }),
    time: new Intl.DateTimeFormat(undefined, { hour: "2-digit", minute: "2-digit" }),
  };
  return made;
}
