import type { ApiError } from "../../store/types";
import type { Core } from "./core";
import type { createPicture } from "./live";
import type { OwnTabs } from "./own-tabs";
import type { Screen } from "./screen";
import { firstOf, isLive, isOwn, needOf } from "./sessions";
import type { BrowserSession } from "./types";

const POLL_OPEN = 1500;
const POLL_SHUT = 6000;
const NUDGE_MS = 300;

/** What shows the browser in front. */
type Displays = Pick<ReturnType<typeof createPicture>, "start" | "stop" | "lastOf"> & Pick<Screen, "drop">;

/** Asks the server for the agent's browsers, also while the window is shut: one may come to need its owner. */
export function createLooking(core: Core, own: OwnTabs, displays: Displays) {
  const { deps, state, ui } = core;
  const told = new Set<string>();
  let isBusy = false;
  /** A look was asked for while one ran, whose answer may not know yet what was done since. */
  let isBehind = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function look(): Promise<void> {
    clearTimeout(timer);
    if (isBusy) isBehind = true;
    if (isBusy || state.tooOld) return;
    isBusy = true;
    isBehind = false;
    let isGone = false;
    try {
      const answer = await deps.apiJSON("browser");
      if (!isBehind) take(answer);
    } catch (error) {
      const { status, update } = error as ApiError;
      isGone = status === 404;
      if (status === 426 || update) state.tooOld = true;
      if (isGone) Object.assign(state, { available: false, list: [] });
      if (isGone || state.tooOld) rest();
      if (isGone) core.render();
      // Of any other failure nothing is said: the next look may do better.
    } finally {
      isBusy = false;
    }
    if (isGone || state.tooOld) return;
    if (isBehind) return look();
    timer = setTimeout(look, core.isShowing() && state.list.length ? POLL_OPEN : POLL_SHUT);
  }

  function take(answer: { available?: boolean; sessions?: BrowserSession[] } | null): void {
    state.available = answer?.available !== false;
    state.list = answer?.sessions ?? [];
    if (!isOwn(state.cur) && !core.front()) bring(firstOf(state.list));
    for (const browser of state.list) announce(browser);
    own.followTaking();
    core.render();
    const front = core.front();
    if (!front || !core.isShowing()) rest();
    else if (isLive(front)) displays.start(front.id);
    else {
      displays.stop();
      void displays.lastOf(front);
    }
  }

  /** Once, each time it comes to need its owner. */
  function announce(browser: BrowserSession): void {
    if (browser.state !== "needs_you") {
      told.delete(browser.id);
      return;
    }
    if (told.has(browser.id)) return;
    told.add(browser.id);
    bring(browser.id);
    if (!core.isShowing()) deps.open();
    core.say(`Merro needs you in its browser: ${needOf(browser)}. Do it there, then switch it back to Merro.`);
  }

  function bring(id: string): void {
    if (state.cur === id) return;
    displays.stop();
    ui.ask.hidden = true; // it asked about the one that was in front
    Object.assign(state, { cur: id, shown: "" });
    ui.img.removeAttribute("src");
  }

  /** Nothing is shown, so nothing is asked for. */
  function rest(): void {
    displays.stop();
    displays.drop();
  }

  function nudge(): void {
    if (isBusy) return;
    clearTimeout(timer);
    timer = setTimeout(look, NUDGE_MS);
  }

  return { look, nudge, bring, rest };
}
