import { counted, h } from "../../base";
import type { ReplyMessage } from "../reply/types";
import { CorvaneJobWords } from "../words/job-words";
import { summary } from "./findings";
import type { Finding, ProgressOptions, ProgressSummary } from "./types";

const NEW_MS = 4000;

const LEADS: Partial<Record<Finding["kind"], string>> = { filed: "Filed", next: "To find" };
const CHECK = "Open this deed to check it against its record, and mark it verified (only you verify)";
const REPLAY = "Watch the map drawn through time, from the oldest deed to today";

/** A reply's progress as it stands in the chat. */
interface Drawn {
  el: HTMLElement;
  tally: HTMLElement;
  bar: HTMLElement;
  list: HTMLElement;
  ending: HTMLElement;
  /** The rows of the filed deeds, which only the owner verifies. */
  filed: { id: string; row: HTMLElement }[];
}

const drawn = new WeakMap<ReplyMessage, Drawn>();

/** One element for each reply, brought up to date. */
export function el(reply: ReplyMessage, options: ProgressOptions): HTMLElement {
  const found = summary(reply);
  let parts = drawn.get(reply);
  if (!found) {
    if (parts) parts.el.hidden = true;
    return parts?.el ?? h("div");
  }
  if (!parts) {
    parts = create();
    drawn.set(reply, parts);
  }
  parts.el.hidden = false;
  parts.tally.replaceChildren(...tally(found));
  showBar(parts.bar, found, !!reply.streaming);
  addFindings(parts, reply.prog!.found);
  showChecks(parts, options);
  parts.ending.replaceChildren(...(reply.streaming ? [] : ending(reply, found, options)));
  return parts.el;
}

function create(): Drawn {
  const parts = {
    tally: h("div", { class: "prog-tally" }),
    bar: h("div", { class: "prog-bar", role: "progressbar", "aria-label": "Deeds in hand" }, h("i"), h("span")),
    list: h("ol", { class: "prog-found" }),
    ending: h("div", { class: "prog-end" }),
  };
  const { tally, bar, list, ending } = parts;
  return { ...parts, el: h("div", { class: "prog" }, tally, bar, list, ending), filed: [] };
}

const tally = ({ filed, drawn, toFind }: ProgressSummary): HTMLElement[] =>
  [
    [filed, filed === 1 ? "deed filed" : "deeds filed"] as const,
    [drawn, drawn === 1 ? "line drawn" : "lines drawn"] as const,
    [toFind, "to find"] as const,
  ].map(([count, words]) => h("span", {}, h("b", { text: count }), ` ${words}`));

/** Never empty, since the parcel counts for something, and full only at the end with nothing left to find. */
function showBar(bar: HTMLElement, { inHand, toFind }: ProgressSummary, isLive: boolean): void {
  const part = (inHand + 1) / (inHand + toFind + (isLive ? 2 : 1));
  const percent = Math.min(100, Math.round(part * 100));
  const [fill, words] = bar.children as unknown as [HTMLElement, HTMLElement];
  fill.style.backgroundSize = `${percent}% 100%`;
  bar.setAttribute("aria-valuenow", String(percent));
  words.textContent = `${counted(inHand, "deed")} in hand${toFind ? `, ${toFind} to find` : ""}`;
  bar.setAttribute("aria-valuetext", words.textContent);
}

/** The list only grows, so that what a reader has seen stays where it is. */
function addFindings({ list, filed }: Drawn, found: readonly Finding[]): void {
  for (const { kind, id, text, at } of found.slice(list.children.length)) {
    const lead = LEADS[kind];
    const row = h("li", { class: `prog-${kind}` }, lead && h("b", { text: `${lead}: ` }), text);
    if (Date.now() - at < NEW_MS) {
      row.classList.add("new");
      // By the clock: the animation would play again when the reply is put into the page anew, or the chat shows.
      setTimeout(() => row.classList.remove("new"), NEW_MS);
    }
    list.append(row);
    if (kind === "filed" && id !== undefined) filed.push({ id, row });
  }
}

function showChecks({ filed }: Drawn, { verified, onCheck }: ProgressOptions): void {
  for (const { id, row } of filed) {
    const isVerified = verified(id);
    const has = row.querySelector("button, .prog-verified");
    if ((has?.textContent ?? "") === (isVerified ? "Verified" : onCheck ? "Check" : "")) continue;
    has?.remove();
    row.classList.toggle("verified", isVerified);
    if (isVerified) row.append(h("span", { class: "prog-verified", text: "Verified" }));
    else if (onCheck) row.append(button("Check", CHECK, () => onCheck(id)));
  }
}

/** A job that waits or was stopped isn't done, whatever is still to find by its project. */
function outcomeOf({ job, stopped, error }: ReplyMessage): string {
  const word = job ? CorvaneJobWords.word(job) : "Done";
  if (word === "Needs you") return "Waiting for you";
  return word === "Done" && (stopped || error) ? "Stopped" : word;
}

function ending(
  reply: ReplyMessage,
  { filed, drawn, toFind, years }: ProgressSummary,
  { onReplay }: ProgressOptions,
): HTMLElement[] {
  const outcome = outcomeOf(reply);
  const isOver = !reply.job || outcome === "Done";
  const said = [
    filed && `${counted(filed, "deed")} filed${years ? spanOf(years) : ""}`,
    drawn && `${counted(drawn, "line")} drawn`,
    toFind ? `${toFind} still to find` : isOver && "nothing left to find",
  ].filter(Boolean);
  const words = h("p", {}, h("b", { text: said.length ? `${outcome}: ` : outcome }), said.join(" · "));
  return onReplay && (filed || drawn) ? [words, button("Replay", REPLAY, onReplay)] : [words];
}

const spanOf = ([first, last]: [number, number]): string => (first === last ? ` (${first})` : `, ${first} to ${last}`);

const button = (text: string, title: string, onclick: () => void): HTMLButtonElement =>
  h("button", { type: "button", class: "btn small", text, title, onclick });
