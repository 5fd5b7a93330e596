import { icon } from "../../../../frame";
import type { Later } from "../../context";
import type { ConsoleHost } from "../../types";
import type { Asking, SendMode } from "../parts";
import { jobIsOpen } from "../replies";

/** After a message went, the button rests: a double click must not stop what it has just sent. */
const SENT_HOLD = 1500;

const REACHED_FOR_MS = 1000;

const TO_A_JOB = { label: "Send", hint: "Send to Merro: it reads this with its next step (Enter)", stop: true };
const LOOKS: Record<SendMode, { label: string; hint: string; stop: boolean }> = {
  send: { label: "Send", hint: "Send (Enter)", stop: false },
  sending: TO_A_JOB,
  stop: { label: "Stop", hint: "Stop Merro", stop: false },
  job: TO_A_JOB,
};

type State = Pick<Asking, "live" | "sentAt">;

/** The one button that sends, stops, or waits, and the Stop button beside it. */
export function createSendButton(
  { chat }: Pick<ConsoleHost, "chat">,
  asking: State,
  later: Later<"form" | "auto" | "jobLine">,
) {
  const { send, stop, input } = chat;
  let drawn: SendMode | null = null;
  let drawnAt = 0;
  let again: ReturnType<typeof setTimeout> | undefined;

  const liveJob = () => (asking.live && jobIsOpen(asking.live.msg) ? asking.live.msg.job! : null);
  const held = (at = performance.now()): number => asking.sentAt + SENT_HOLD - at;

  /** Send has become Stop, and a hand may still be on its way to where that stood: the press is to stop all the same. */
  const isReachedFor = (): boolean =>
    performance.now() - drawnAt < REACHED_FOR_MS || stop.matches(":is(:hover, :focus)");

  function sendMode(pressedAt?: number): SendMode {
    const { live } = asking;
    if (!live) return "send";
    if (!liveJob()) return live.starting || held(pressedAt) > 0 ? "sending" : "stop";
    if (later().jobLine.isAnswering() || held(pressedAt) > 0) return "sending";
    return input.value.trim() || later().form.pending.length ? "job" : "stop";
  }

  /** The Auto switch is the live job's own, and moves with it. */
  function showSend(): void {
    later().auto.showAuto();
    const mode = sendMode();
    clearTimeout(again);
    if (mode === "sending") again = setTimeout(showSend, held() > 0 ? held() + 50 : 500);
    if (mode !== drawn) drawnAt = performance.now();
    const { label, hint, stop: stopBeside } = LOOKS[mode];
    stop.hidden = !(stopBeside || (mode === "stop" && !stop.hidden && isReachedFor()));
    if (mode === drawn) return;
    drawn = mode;
    send.replaceChildren(icon(mode === "stop" ? "stop" : "send"));
    send.classList.toggle("stop", mode === "stop");
    send.disabled = mode === "sending";
    send.dataset.mode = mode;
    send.setAttribute("aria-label", label);
    send.title = hint;
  }

  return { liveJob, sendMode, showSend };
}
