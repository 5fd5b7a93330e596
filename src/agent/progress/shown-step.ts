import type { ReplyMessage } from "../reply/types";
import type { ShownStep, StepKind } from "./types";

export const WORDS: Readonly<Record<StepKind, string>> = {
  search: "Searching",
  read: "Reading",
  draw: "Drawing",
  draft: "Merro's Drafter is drawing the lots",
  record: "Recording the chain of title",
  think: "Thinking",
};

/** A pause between two steps is shorter than this, and shows the step before it. */
const HELD_MS = 1500;

/** The last step shown that wasn't thinking, and when. */
const held = new WeakMap<ReplyMessage, { step: ShownStep; at: number }>();

/** What the agent is on: its newest running step. */
export function kindOf({ recovering, steps = [] }: ReplyMessage): ShownStep {
  if (recovering) return { kind: "think", label: "Still working" };
  const running = steps.findLast(({ status, text }) => status === "running" && text);
  if (!running) return { kind: "think", label: WORDS.think };
  const kind = knownKind(running.kind);
  return { kind, label: labelOf(String(running.text)) || WORDS[kind] };
}

/** The same, but a step that has just ended shows a moment longer. */
export function current(reply: ReplyMessage): ShownStep {
  const step = kindOf(reply);
  if (step.kind !== "think" || reply.recovering) {
    held.set(reply, { step, at: Date.now() });
    return step;
  }
  const last = held.get(reply);
  return last && last.step.kind !== "think" && Date.now() - last.at < HELD_MS ? last.step : step;
}

export const knownKind = (kind: unknown): StepKind =>
  Object.hasOwn(WORDS, String(kind)) ? (kind as StepKind) : "think";

/** The step's words as the card says them, which shows already whose work it is. */
function labelOf(text: string): string {
  const words = text
    .trim()
    .replace(/^Merro is /, "")
    .replace(/(?:\.\.\.|…)$/, "");
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/** "1 min 12 s", "45 s". */
export function since(ms: number): string {
  const seconds = Math.max(0, Math.floor(ms / 1000));
  const minutes = Math.floor(seconds / 60);
  return minutes ? `${minutes} min ${seconds % 60} s` : `${seconds} s`;
}
