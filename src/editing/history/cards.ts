import { type Child, h, listOf } from "../../base";
import { Dialogs } from "../../frame";
import type { ProjectVersion } from "../types";
import type { HistoryState } from "./state";
import { blockId, type Marks, whoKind } from "./versions";
import { summaryOf, timeOfDay, timeText, whoWord } from "./words";

export interface CardContext extends Pick<HistoryState, "head" | "you" | "expanded"> {
  aside: Marks["aside"];
}

/** One saved version on the strip. */
export function versionCard(version: ProjectVersion, { head, you, aside }: CardContext): HTMLElement {
  const { n, at, kind, revert, thinned } = version;
  const [who, when, summary] = [whoWord(version, you), timeText(at), summaryOf(version)];
  const by = aside.get(n);
  const isBack = kind === "revert" && Number.isInteger(revert?.to);
  const tags = [
    n === head && "Current",
    isBack && `Went back to ${revert!.to}`,
    kind === "before-revert" && "Before going back",
    by !== undefined && "Set aside",
    thinned && "Record only",
  ];
  const title = [
    `${who}, ${when}: ${summary}`,
    by !== undefined && `. Version ${by} went back past this one; it's kept here.`,
    thinned && ". Thinned to save space: its record is kept, but it can't be opened.",
  ];
  return option(
    { "data-n": n, "data-who": whoKind(version), title: title.filter(Boolean).join("") },
    line("who", savedBy(version, who)),
    line("when", when),
    line("what", summary),
    line("n", `Version ${n}`),
    tagsOf(tags),
  );
}

function savedBy(version: ProjectVersion, who: string): string {
  if (!listOf(version.with_merro).length) return who;
  return `Saved by ${who === "You" ? "you" : who}, with Merro's changes`;
}

/** The versions of one job, which open and close. */
export function blockCard(job: string, stops: readonly ProjectVersion[], context: CardContext): HTMLElement {
  const { head, aside, expanded } = context;
  const [first, last] = [stops[0]!, stops.at(-1)!];
  const id = blockId(job, first);
  const isOpen = expanded.has(id);
  const isHelpers = stops.every((version) => whoKind(version) === "helper");
  const until = last.at !== first.at && timeOfDay(last.at);
  const turns = `${stops.length} turns`;
  const press = isOpen ? "Hide" : "Show";
  return option(
    {
      class: isOpen ? "hist-turns" : null,
      "data-block": id,
      "data-who": isHelpers ? "helper" : "merro",
      title: `Merro's work on job ${job}, ${turns}. ${press} its turns.`,
    },
    line("who", isHelpers ? "Merro's helpers" : "Merro's job"),
    line("when", timeText(first.at) + (until ? ` to ${until}` : "")),
    line("what", `${turns}: ${summaryOf(last, "Merro's work")}`),
    line("n", `Versions ${first.n} to ${last.n}`),
    tagsOf([stops.some(({ n }) => n === head) && "Current", stops.some(({ n }) => aside.has(n)) && "Set aside"]),
    line("press", `${press} Turns`),
  );
}

/** The place on the rail, with the card standing on it. */
const option = (attributes: Record<string, unknown>, ...lines: Child[]): HTMLElement =>
  h(
    "div",
    { role: "option", tabindex: -1, "aria-selected": "false", ...attributes },
    h("div", { class: "hist-card" }, ...lines),
  );

const line = (name: string, text: string): HTMLElement => h("span", { class: `hist-${name}`, text });

function tagsOf(tags: readonly (string | false | undefined)[]): Child {
  const shown = tags.filter((tag) => !!tag) as string[];
  return (
    shown.length > 0 &&
    h("span", { class: "hist-tags" }, ...shown.map((tag) => Dialogs.ui.chip(tag, tag === "Current" ? "accent" : "")))
  );
}
