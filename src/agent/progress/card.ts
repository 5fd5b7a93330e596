import { h } from "../../base";
import type { ReplyMessage } from "../reply/types";
import { turnAgain } from "./globe";
import { art } from "./pictures";
import { current, since } from "./shown-step";

const TICK_MS = 1000;

const cards = new WeakMap<ReplyMessage, HTMLElement>();
/** The cards whose clocks run, and whose replies they show. */
const ticking = new Map<HTMLElement, ReplyMessage>();
let clock: ReturnType<typeof setInterval> | undefined;

/** The reply's card: one element for as long as it streams, so that its picture runs on. */
export function card(reply: ReplyMessage): HTMLElement {
  let made = cards.get(reply);
  if (!made) {
    const words = h("p", {}, h("b"), h("span", { class: "working-time", "aria-hidden": "true" }));
    made = h("div", { class: "working-card", role: "status" }, art("think"), words);
    cards.set(reply, made);
  }
  update(made, reply);
  return made;
}

export function update(card: HTMLElement, reply: ReplyMessage): void {
  const { kind, label } = current(reply);
  const picture = card.querySelector<SVGSVGElement>(".art");
  if (picture?.dataset.kind !== kind) {
    picture?.remove();
    card.prepend(art(kind));
  } else if (kind === "think") turnAgain(picture);

  const words = card.querySelector("b")!;
  if (words.textContent !== label) words.textContent = label;
  betaTag(words, kind === "draft");
  card.querySelector(".working-time")!.textContent = `Merro · ${since(reply.at ? Date.now() - reply.at : 0)}`;

  ticking.set(card, reply);
  clock ??= setInterval(tick, TICK_MS);
}

function tick(): void {
  for (const [card, reply] of ticking) {
    if (card.isConnected && reply.streaming) update(card, reply);
    else ticking.delete(card);
  }
  if (ticking.size) return;
  clearInterval(clock);
  clock = undefined;
}

/** The Drafter is the one part of the agent's work that is in its beta. */
export function betaTag(label: HTMLElement, on: boolean): void {
  const next = label.nextElementSibling;
  const tag = next?.classList.contains("beta-tag") ? next : null;
  if (on && !tag) label.after(h("span", { class: "beta-tag", text: "Beta" }));
  else if (!on) tag?.remove();
}
