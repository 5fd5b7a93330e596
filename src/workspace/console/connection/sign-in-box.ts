import { NOTE_STATES, SIGNIN_LINES, UPDATE_LINE } from "../../../agent/replies";
import { desktopBridge, h } from "../../../base";
import { icon } from "../../../frame";
import type { ConsoleHost } from "../types";
import type { BoxLook } from "./parts";
import { lineFor } from "./words";

/** How the last try to sign in ended, and the one under way. A reload starts afresh. */
export interface SignInRecord {
  /** The agent's side refused this copy as too old. */
  update: boolean;
  /** The answer that is shown with Try Again; empty for none. */
  note: string;
  /** Its words. */
  line: string;
  /** What the owner does first, where the Hub doesn't know this device. */
  toAdd: string;
  /** The Hub had too many tries: none until then, in milliseconds. It passes by itself. */
  busyUntil: number;
  live: { state: string; say: string } | null;
}

type Host = Pick<ConsoleHost, "edition" | "updates">;

/** Draws how the way to the agent stands, with the one button that leads on. */
export function createBoxes({ edition, updates }: Host, record: SignInRecord, connect: () => void) {
  const drawnFor = new WeakMap<Element, string>();
  const asItIs = (): string => {
    const { update, live, note, line, toAdd, busyUntil } = record;
    return JSON.stringify([update, live, note, line, toAdd, note && busyUntil]);
  };

  function signInBox(look: BoxLook): HTMLElement {
    const box = record.update ? updateBox(look) : boxOf(look, ...parts());
    drawnFor.set(box, asItIs());
    return box;
  }

  function parts(): Node[] {
    const { live, note, line } = record;
    if (!edition.DESK_CONNECT) return SIGNIN_LINES.map(paragraph);
    if (live) return [paragraph(lineFor(live.state, live.say))]; // the page goes on by itself once that is done
    if (note) return [paragraph(line || lineFor(note)), noteButtons(note, connect)];
    return signInParts(connect);
  }

  const signInParts = (run: () => void): Node[] => [
    paragraph(record.toAdd || lineFor("signed-out")),
    buttons(primary("Sign In", run)),
  ];

  function updateBox(look: BoxLook): HTMLElement {
    const update = () => {
      if (updates?.now?.state === "ready") void updates.restart();
      else updates?.openDownload();
    };
    return boxOf(look, paragraph(UPDATE_LINE), buttons(primary("Update", update)));
  }

  /** Try Again, and for an account without an agent the way to set one up. */
  const noteButtons = (note: string, run: () => void): HTMLElement =>
    buttons(retryButton(run), note === "none" && accountButton());

  /** Pressed during the Hub's wait it would only make that longer: it counts down. */
  function retryButton(run: () => void): HTMLButtonElement {
    const button = primary("Try Again", () => (Date.now() < record.busyUntil ? tick() : run()));
    let wasPlaced = false;
    function tick(): void {
      wasPlaced ||= button.isConnected;
      if (wasPlaced && !button.isConnected) return;
      const left = Math.ceil((record.busyUntil - Date.now()) / 1000);
      button.disabled = left > 0;
      button.textContent = left > 0 ? `Try Again in ${left}s` : "Try Again";
      if (left > 0) setTimeout(tick, 1000);
    }
    tick();
    return button;
  }

  /** The body of the Merro window for an answer. */
  function answerBox(state: string, say: string | undefined, again: () => void, ...more: Node[]): HTMLElement {
    if (state === "update") return updateBox("merro-signin-dlg");
    if (state === "signed-out") return boxOf("merro-signin-dlg", ...signInParts(again));
    const isNote = NOTE_STATES.has(state);
    return boxOf("merro-signin-dlg", paragraph(lineFor(state, say)), ...(isNote ? [noteButtons(state, again)] : more));
  }

  return { signInBox, answerBox, boxIsNow: (box: Element | null) => !!box && drawnFor.get(box) === asItIs() };
}

const boxOf = (look: BoxLook, ...inside: Node[]): HTMLElement =>
  h("div", { class: `merro-box ${look}` }, h("span", { class: "merro-logo" }, icon("chat")), ...inside);

const paragraph = (text: string): HTMLElement => h("p", { text });

export const buttons = (...inside: (Node | false)[]): HTMLElement =>
  h("div", { class: "merro-box-buttons" }, ...inside);

const primary = (label: string, onclick: () => void): HTMLButtonElement =>
  h("button", { type: "button", class: "btn primary", text: label, onclick });

const accountButton = (): HTMLButtonElement =>
  h("button", {
    type: "button",
    class: "btn",
    text: "My Account",
    onclick: () =>
      void desktopBridge()
        ?.openAccount?.()
        .catch(() => {}), // the browser it opens in says more than this page could
  });
