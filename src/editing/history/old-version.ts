import { counted, h, isRecord, listOf, messageOf, recordOf } from "../../base";
import type { ChainDoc } from "../../chain/types";
import { Dialogs } from "../../frame";
import { ChainView, Timeline } from "../../views";
import type { ChainPane } from "../../views/types";
import type { CorvaneHistoryDeps, ProjectVersion } from "../types";
import type { HistoryState } from "./state";
import type { Strip } from "./strip";
import { untilReached } from "./until-reached";
import { summaryOf, timeText, whoWord } from "./words";

export interface OldVersion {
  el: HTMLElement;
  open(n: number): void;
  close(): void;
}

interface Needs {
  deps: Pick<CorvaneHistoryDeps, "apiJSON">;
  state: HistoryState;
  strip: Pick<Strip, "showOpen">;
  isOpen(): boolean;
  makeCurrent(version: ProjectVersion): Promise<void>;
}

const THINNED = "This version was thinned to save space. Its record is kept, but it can't be opened or brought back.";

/** The version chosen on the strip, below it: what it holds, to look at only, and the way back to it. */
export function createOldVersion({ deps, state, strip, isOpen, makeCurrent }: Needs): OldVersion {
  const el = h("section", { class: "hist-old", "aria-label": "The chosen version", hidden: true });

  function open(n: number): void {
    const version = state.byN.get(n);
    if (!version) return;
    state.openN = n;
    state.chain = null;
    strip.showOpen();
    const isCurrent = n === state.head;
    const facts = h("p", { class: "hist-facts", role: "status", text: version.thinned ? THINNED : "Opening…" });
    const drawing = h("div", { class: "hist-drawing", hidden: true });
    const said = [`Version ${n}`, whoWord(version, state.you), timeText(version.at), summaryOf(version)];
    const { button } = Dialogs.ui;
    el.replaceChildren(
      h(
        "div",
        { class: "hist-banner" },
        h("b", { text: isCurrent ? "The current version" : "An old version, read only" }),
        h("span", { text: said.join(" · ") }),
      ),
      h(
        "div",
        { class: "hist-about" },
        facts,
        !isCurrent && !version.thinned && button("Make This Current", () => makeCurrent(version), { primary: true }),
        button("Close", close),
      ),
      drawing,
    );
    el.hidden = false;
    if (!version.thinned) void read(version, facts, drawing);
  }

  async function read({ n }: ProjectVersion, facts: HTMLElement, drawing: HTMLElement): Promise<void> {
    const isShown = () => isOpen() && facts.isConnected;
    const tell = (error: unknown) => {
      if (isShown()) facts.textContent = `Couldn't open version ${n}: ${messageOf(error, { triesAgain: true })}`;
    };
    try {
      const ask = () => deps.apiJSON(`version?dir=${encodeURIComponent(state.dir)}&n=${n}`);
      const answer = recordOf(await untilReached(ask, tell, isShown));
      if (!isShown()) return;
      const { chain, why } = answer;
      if (!isRecord(chain) || !Array.isArray(chain.events) || !Array.isArray(chain.lines)) {
        facts.textContent = typeof why === "string" && why ? why : "This version has no chain of title to show.";
        return;
      }
      facts.textContent = factsOf(chain as unknown as ChainDoc, answer, state.byN.get(state.head));
      drawing.hidden = false;
      state.chain = draw(drawing, chain, `version ${n}`);
    } catch (error) {
      tell(error);
    }
  }

  function close(): void {
    state.openN = state.chain = null;
    el.hidden = true;
    el.replaceChildren();
    strip.showOpen();
  }

  return { el, open, close };
}

function factsOf({ events, lines }: ChainDoc, answer: Record<string, unknown>, head?: ProjectVersion): string {
  const facts = [
    counted(events.length, "instrument"),
    counted(lines.length, "lot"),
    counted(listOf(answer.documents).length, "document"),
  ];
  const [now, then] = [head, answer as Partial<ProjectVersion>].map((version) => version?.files?.map?.sha);
  if (now && then) facts.push(now === then ? "the map as it is now" : "the map as it was then");
  return facts.join(" · ");
}

/** On a date line of its own, and with nothing that changes it. */
function draw(el: HTMLElement, chain: unknown, name: string): ChainPane | null {
  try {
    const timeline = Timeline.create();
    const view = ChainView.attach({ el, timeline });
    view.setChain(chain, name);
    const range = view.range();
    if (range) timeline.setRange(range.min, range.max, range.max);
    return view;
  } catch (error) {
    el.replaceChildren(h("p", { text: `Couldn't draw this version's chain of title: ${messageOf(error)}` }));
    return null;
  }
}
