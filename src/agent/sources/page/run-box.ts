import { h } from "../../../base";
import { Dialogs } from "../../../frame";
import type { Run, Running } from "./tools";

const WORDS: Record<Run, readonly [what: string, usually: string]> = {
  learn: ["Merro is learning it", "This usually takes about 10 minutes."],
  blind: ["A fresh Merro is running the blind test", "This usually takes 2 to 3 minutes."],
};

export interface RunBox {
  run: Run;
  element: HTMLElement;
  paint(now: Running): void;
}

/** The agent at work on a source: since when, and what it does now. */
export function createRunBox(run: Run, showChat: () => void): RunBox {
  const [what, usually] = WORDS[run];
  const head = h("b");
  const step = h("p");
  const element = h(
    "div",
    { class: "src-box src-run" },
    h("p", { class: "src-run-head" }, h("span", { class: "src-pulse" }), head),
    step,
    h("p", { class: "hint", text: `${usually} This page moves on by itself when it's done.` }),
    Dialogs.ui.button("Show Chat", showChat),
  );
  return {
    run,
    element,
    paint({ started, step: latest }) {
      write(head, `${what} · started ${time(started)} · ${elapsed(Date.now() - started)}`);
      write(step, latest || "Starting…");
    },
  };
}

/** Only what changed, so that marked words stay marked. */
function write(element: HTMLElement, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}

const time = (ms: number): string => new Date(ms).toLocaleTimeString([], { hour: "numeric", minute: "2-digit" });

function elapsed(ms: number): string {
  const minutes = Math.floor(ms / 60_000);
  return minutes < 1 ? "under a minute" : `${minutes} min`;
}
