import { counted, h, isRecord, listOf, messageOf, recordOf } from "../../base";
import { Dialogs } from "../../frame";
import type { DialogHandle } from "../../frame/types";
import type { CorvaneHistoryDeps, ProjectVersion } from "../types";
import type { Reverting } from "./make-current";
import { createOldVersion } from "./old-version";
import { type HistoryState, withoutVersions } from "./state";
import { createStrip } from "./strip";
import { untilReached } from "./until-reached";

/** The window as it opens, with nothing in it but its status line. */
export interface OpenHistory {
  dialog: DialogHandle;
  body: HTMLElement;
  status: HTMLElement;
  state: HistoryState;
  isOpen(): boolean;
}

const PAGE = 200;
const NO_VERSIONS = "No versions yet. Every save of yours, and each turn of Merro's, becomes a version here.";
const WHO = [
  ["user", "You"],
  ["helper", "A helper"],
  ["merro", "Merro"],
] as const;

/** Fills it with the project's saved versions on a strip, and below it the one that is open. */
export function showVersions(deps: CorvaneHistoryDeps, reverting: Reverting, open: OpenHistory): void {
  const { dialog, body, status, state, isOpen } = open;
  /** What is asked for before the strip starts afresh must not come in afterwards. */
  let round = 0;
  let coming = Promise.resolve(false);
  /** Counts whatever the user does: whoever has gone on isn't taken to the oldest version any more. */
  let steps = 0;
  for (const type of ["pointerdown", "click", "keydown", "wheel"]) body.addEventListener(type, () => steps++, true);

  const strip = createStrip({ state, open: (n) => old.open(n), older: () => void older() });
  const old = createOldVersion({
    deps,
    state,
    strip,
    isOpen,
    makeCurrent: (version) =>
      reverting.makeCurrent(version, { state, dialog, isOpen, startAfresh: () => void startAfresh() }),
  });
  const { button } = Dialogs.ui;
  body.replaceChildren(
    h(
      "div",
      { class: "hist-bar" },
      h(
        "div",
        { class: "hist-name" },
        h("h3", { text: "Edits Timeline" }),
        h("p", {
          class: "hint",
          text: `Your saved versions of ${state.title ? `"${state.title}"` : "this project"}. Not the chain of title.`,
        }),
      ),
      h("div", { class: "hist-key" }, ...WHO.map(([who, text]) => h("span", { "data-who": who, text }))),
      button("Oldest", () => goTo("oldest")),
      button("Newest", () => goTo("newest")),
    ),
    h("div", { class: "hist-ends" }, h("span", { text: "‹ Older" }), h("span", { text: "Newer ›" })),
    strip.track,
    status,
    old.el,
  );
  void showNewest();

  async function showNewest(): Promise<void> {
    await deps.settle?.();
    await older();
    await new Promise((turn) => setTimeout(turn)); // after the dialog's own first focus
    if (isOpen()) strip.toEnd("newest");
  }

  async function goTo(end: "oldest" | "newest"): Promise<void> {
    const mine = steps;
    do strip.toEnd(end);
    while (end === "oldest" && (await older()) && mine === steps);
  }

  /** Whether older versions came. */
  function older(): Promise<boolean> {
    if (!state.loading) coming = loadPage();
    return coming;
  }

  async function loadPage(): Promise<boolean> {
    const { dir, next } = state;
    if (!isOpen() || next === null) return false;
    const mine = round;
    const isMine = () => isOpen() && mine === round;
    state.loading = true;
    const before = next === undefined ? "" : `&before=${next}`;
    const tell = (error: unknown) => {
      if (isMine())
        status.textContent = `Couldn't read this project's versions: ${messageOf(error, { triesAgain: true })}`;
    };
    try {
      const ask = () => deps.apiJSON(`versions?dir=${encodeURIComponent(dir)}&limit=${PAGE}${before}`);
      const answer = await untilReached(ask, tell, isMine);
      if (!isMine()) return false;
      take(recordOf(answer));
      strip.changed();
      status.textContent = countOf(state);
      return true;
    } catch (error) {
      tell(error);
      return false;
    } finally {
      if (isMine()) state.loading = false;
    }
  }

  function take({ head, you, next, versions }: Record<string, unknown>): void {
    if (state.next === undefined) state.head = Number.isInteger(head) ? (head as number) : 0;
    if (typeof you === "string") state.you = you;
    state.next = Number.isInteger(next) ? (next as number) : null;
    for (const version of listOf(versions) as ProjectVersion[])
      if (isRecord(version) && Number.isInteger(version.n)) {
        if (!state.byN.has(version.n)) state.byN.set(version.n, version);
      }
    state.versions = [...state.byN.values()].sort((one, other) => one.n - other.n);
  }

  function startAfresh(): Promise<void> {
    round++;
    old.close();
    Object.assign(state, withoutVersions(), { loading: false });
    strip.changed();
    return showNewest();
  }
}

function countOf({ versions, head, next }: HistoryState): string {
  if (!versions.length) return NO_VERSIONS;
  const more = next === null ? "." : " shown: scroll to the left for older ones.";
  return `${versions.length} of ${counted(head, "version")}${more}`;
}
