import { arrange, h } from "../../base";
import type { HistoryItem, ProjectVersion } from "../types";
import { blockCard, type CardContext, versionCard } from "./cards";
import type { HistoryState } from "./state";
import { takeInput } from "./strip-input";
import { blockId, group, revertMarks } from "./versions";

export interface Strip {
  track: HTMLElement;
  /** Versions were added or dropped. */
  changed(): void;
  /** The version's card, or its block's while that is closed, can be reached with Tab. `take` also focuses it. */
  focusStop(n: number | null, take?: boolean): void;
  toEnd(end: "oldest" | "newest"): void;
  /** Marks the version that is open below, and focuses it. */
  showOpen(): void;
}

interface StripOptions {
  state: HistoryState;
  open(n: number): void;
  /** The user nears the oldest version there. */
  older(): void;
}

const NEAR_OLD = 240;

/** The saved versions on one rail, the newest at its right end. */
export function createStrip({ state, open, older }: StripOptions): Strip {
  const rail = h("div", { class: "hist-rail" });
  const track = h(
    "div",
    {
      class: "hist-track",
      role: "listbox",
      tabindex: 0,
      "aria-orientation": "horizontal",
      "aria-label": "Edits timeline: saved versions, oldest on the left",
    },
    rail,
  );
  let items: HistoryItem[] = [];
  let aside: CardContext["aside"] = new Map();
  /** The cards by what they show: most are the same after a change. */
  let cards = new Map<string, HTMLElement>();
  let tabStop: HTMLElement | null = null;

  function changed(): void {
    items = group(state.versions);
    aside = revertMarks(state.versions).aside;
    keepOpen();
    redraw();
  }

  /** Older versions of a job came to its block, which is named after its first one. */
  function keepOpen(): void {
    const { expanded } = state;
    for (const item of items) {
      if ("stop" in item || !expanded.size) continue;
      const ids = item.stops.map((version) => blockId(item.job, version));
      if (ids.filter((id) => expanded.delete(id)).length) expanded.add(ids[0]!);
    }
  }

  function redraw(): void {
    const before = cards;
    cards = new Map();
    const drawn = (key: string, make: () => HTMLElement): HTMLElement => {
      const card = before.get(key) ?? make();
      cards.set(key, card);
      return card;
    };
    const { head, you, expanded } = state;
    const context: CardContext = { head, you, expanded, aside };
    const cardOf = (version: ProjectVersion, isTurn = false) => {
      const { n } = version;
      const card = drawn([n, n === head, aside.get(n), you].join(" "), () => versionCard(version, context));
      card.classList.toggle("hist-turns", isTurn);
      return card;
    };
    const wanted = items.flatMap((item) => {
      if ("stop" in item) return [cardOf(item.stop)];
      const { job, stops } = item;
      const id = blockId(job, stops[0]!);
      const isOpen = expanded.has(id);
      const marks = stops.map(({ n }) => `${n === head}${aside.has(n)}`).join("");
      const block = drawn([id, stops.length, isOpen, marks].join(" "), () => blockCard(job, stops, context));
      return [block, ...(isOpen ? stops.map((version) => cardOf(version, true)) : [])];
    });

    const fromRight = track.scrollWidth - track.scrollLeft;
    const held = rail.contains(track.ownerDocument.activeElement);
    arrange(rail, wanted);
    track.scrollLeft = track.scrollWidth - fromRight;
    markOpen();
    if (!tabStop?.isConnected) setTabStop(tabStop ? successorOf(tabStop) : stopOf(null));
    if (held && !rail.contains(track.ownerDocument.activeElement)) tabStop?.focus({ preventScroll: true });
  }

  const stopOf = (n: number | null): HTMLElement | null =>
    rail.querySelector<HTMLElement>(`[data-n="${n}"]`) ?? blockWith(n) ?? (rail.lastElementChild as HTMLElement | null);

  function blockWith(n: number | null): HTMLElement | null {
    const item = items.find((item) => "stops" in item && item.stops.some((version) => version.n === n));
    return item && "job" in item ? blockOf(blockId(item.job, item.stops[0]!)) : null;
  }

  /** A card that isn't drawn any more is in a closed block, and a block that isn't is in a longer one. */
  function successorOf({ dataset: { n, block } }: HTMLElement): HTMLElement | null {
    const place = Number(n ?? block?.split("@").at(-1));
    return (block && blockWith(place)) || stopOf(place);
  }

  const blockOf = (id: string) => rail.querySelector<HTMLElement>(`[data-block="${CSS.escape(id)}"]`);

  function setTabStop(stop: HTMLElement | null): void {
    if (tabStop) tabStop.tabIndex = -1;
    tabStop = stop;
    if (stop) stop.tabIndex = 0;
  }

  function moveFocus(stop: HTMLElement): void {
    setTabStop(stop);
    state.focusN = stop.dataset.n ? Number(stop.dataset.n) : null;
    stop.focus({ preventScroll: true });
    reveal(stop);
  }

  function focusStop(n: number | null, take = false): void {
    const stop = stopOf(n);
    if (!stop) return;
    setTabStop(stop);
    if (take) stop.focus({ preventScroll: true });
    reveal(stop);
  }

  function choose(stop: HTMLElement): void {
    const { n, block } = stop.dataset;
    if (n) open(Number(n));
    else toggleBlock(block!);
  }

  function toggleBlock(id: string): void {
    const { expanded } = state;
    if (!expanded.delete(id)) expanded.add(id);
    redraw();
    moveFocus(blockOf(id)!);
  }

  function toEnd(end: "oldest" | "newest"): void {
    if (end === "newest") {
      track.scrollLeft = track.scrollWidth;
      focusStop(state.head, true);
      return;
    }
    track.scrollLeft = 0;
    const first = rail.firstElementChild as HTMLElement | null;
    if (first) moveFocus(first);
  }

  function markOpen(): HTMLElement | null {
    const card = rail.querySelector<HTMLElement>(`[data-n="${state.openN}"]`);
    const marked = rail.querySelector('[aria-selected="true"]');
    if (marked !== card) {
      marked?.setAttribute("aria-selected", "false");
      card?.setAttribute("aria-selected", "true");
    }
    return card;
  }

  const olderWhenNear = () => track.scrollLeft < NEAR_OLD && older();
  track.addEventListener("scroll", olderWhenNear);
  track.addEventListener("wheel", olderWhenNear); // few cards leave nothing to scroll
  takeInput(track, {
    stops: () => [...rail.children] as HTMLElement[],
    choose,
    moveTo(stop) {
      moveFocus(stop);
      if (stop === rail.firstElementChild) older();
    },
  });

  return {
    track,
    changed,
    focusStop,
    toEnd,
    showOpen() {
      const card = markOpen();
      if (card) moveFocus(card);
    },
  };
}

const reveal = (stop: HTMLElement): void => stop.scrollIntoView({ block: "nearest", inline: "nearest" });
