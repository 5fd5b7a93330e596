import { pause } from "../../base";
import { CorvaneKeys, CorvaneRealms, copyText } from "../../frame";
import type { Core } from "./core";
import type { Inputs } from "./inputs";
import { type KeyAct, onPicture, onScreen } from "./keys";
import { isUsable } from "./sessions";

const LONGEST_PASTE = 5000;

/** The owner's keys, pastes and copies on the page, whether it is a picture or the remote screen. */
export function listenToKeys(core: Core, inputs: Inputs, isOnScreen: () => boolean, askTake: () => void): void {
  const { page, select, screen, tabs } = core.ui;
  const copy = createCopy(core, inputs);
  const isOurs = (event: Event) => isUsable(core.front()) && !select.contains(event.target as Node);

  function carryOut(act: KeyAct, event: KeyboardEvent): void {
    if (act.act === "nothing" || act.act === "pass") return;
    if (isOnScreen()) event.stopPropagation();
    if (act.act === "keep") return;
    event.preventDefault();
    if (act.act === "ask") askTake();
    else if (act.act === "type") inputs.type(act.text);
    else {
      inputs.flush();
      if (act.act === "key") inputs.send({ kind: "key", key: act.key });
      else void copy();
    }
  }

  // Caught on its way down, before the remote screen's client has it.
  page.addEventListener(
    "keydown",
    (event) => {
      if (!isOurs(event)) return;
      // In a window of its own, and beside a dialog, no menu bar has taken the key that leaves the page.
      if (CorvaneKeys.is(event, "app.menubar")) {
        event.preventDefault();
        event.stopPropagation();
        tabs.querySelector<HTMLElement>('[aria-selected="true"]')?.focus();
        return;
      }
      const rules = isOnScreen() ? onScreen : onPicture;
      const { key, ctrlKey, metaKey, altKey, shiftKey } = event;
      const pressed = { key, ctrlKey, metaKey, altKey, shiftKey, altGraph: event.getModifierState("AltGraph") };
      carryOut(rules(pressed, !!core.front()?.yours), event);
    },
    true,
  );

  // Browsers of 2024 hand it to the document's body, whatever has the focus.
  CorvaneRealms.on("paste", (event) => {
    const text = event.clipboardData?.getData("text/plain");
    if (!text || !page.matches(":focus-within") || !isOurs(event)) return;
    event.preventDefault();
    if (!core.front()?.yours) {
      askTake();
      return;
    }
    inputs.flush();
    inputs.send({ kind: "type", text: text.slice(0, LONGEST_PASTE) });
  });
  page.addEventListener("focusout", inputs.flush);

  // While the agent drives, no press reaches the remote screen.
  for (const type of ["mousedown", "touchstart"] as const) {
    screen.addEventListener(
      type,
      (event) => {
        const browser = core.front();
        if (!isUsable(browser) || browser.yours) return;
        event.stopPropagation();
        event.preventDefault();
        page.focus({ preventScroll: true });
        askTake();
      },
      { capture: true, passive: false },
    );
  }
}

const ASKS_MS = [300, 600, 1200, 2400];

/** Copies what is selected on the page onto this device's clipboard. The page takes its time to hand it over. */
function createCopy(core: Core, inputs: Inputs) {
  const { deps, ui } = core;
  let taken: unknown = 0;

  return async () => {
    const browser = core.front();
    if (!browser) return;
    const before = browser.copied_at ?? 0;
    inputs.send({ kind: "copy" });
    for (const ms of ASKS_MS) {
      await pause(ms);
      const answer = await deps.apiJSON(`browser/clipboard?id=${encodeURIComponent(browser.id)}`).catch(() => null);
      if (!answer) return;
      const { copied_at: at, text } = answer;
      if (!at || at === before || at === taken) continue;
      taken = at;
      if (!text) core.say("Nothing was selected on the page to copy.");
      else if (await copyText(text)) core.say("Copied from Merro's browser.");
      else {
        const words = "Your browser wouldn't let Corvane copy it. Copy it from here:";
        ui.el.ownerDocument.defaultView?.prompt(words, text);
      }
      return;
    }
  };
}
