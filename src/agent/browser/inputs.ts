import { pause } from "../../base";
import type { Core } from "./core";
import { isUsable } from "./sessions";

/** What the owner does in the agent's browser, as its server takes it. Points are in the page's own pixels. */
export type Input =
  | { kind: "move"; x: number; y: number }
  | { kind: "down" | "up"; x: number; y: number; button: string }
  | { kind: "click"; x: number; y: number; button?: string; double?: true }
  | { kind: "scroll"; x: number; y: number; dx: number; dy: number }
  | { kind: "key"; key: string }
  | { kind: "type" | "go"; text: string }
  | { kind: "choose"; index: number }
  | { kind: "resize"; w: number; h: number }
  | { kind: "copy" | "back" | "forward" | "reload" };

const TYPED_MS = 120;
/** Two requests sent at once may arrive the wrong way round, so each waits for the one before, though not for long. */
const TURN_MS = 400;

/** Carries the owner's hands to the browser in front, in their order. */
export function createInputs(core: Core, askTake: () => void) {
  let typed = "";
  let typedTo = "";
  let typing: ReturnType<typeof setTimeout> | undefined;
  const waiting: { id: string; input: Input }[] = [];
  let isSending = false;

  async function sendAll(): Promise<void> {
    if (isSending) return;
    isSending = true;
    while (waiting.length) {
      const { id, input } = waiting.shift()!;
      await Promise.race([core.post("input", input, id), pause(TURN_MS)]);
    }
    isSending = false;
  }

  function send(input: Input, id = core.state.cur): void {
    // Of the ways a pointer went while the line was busy, only where it is now matters.
    if (input.kind === "move" && waiting.at(-1)?.input.kind === "move") waiting.pop();
    waiting.push({ id, input });
    void sendAll();
  }

  /** What was typed goes before whatever is done next. */
  function flush(): void {
    clearTimeout(typing);
    const text = typed;
    typed = "";
    if (text) send({ kind: "type", text }, typedTo);
  }

  return {
    send,
    flush,
    type(text: string): void {
      if (typedTo !== core.state.cur) flush();
      typedTo = core.state.cur;
      typed += text;
      clearTimeout(typing);
      typing = setTimeout(flush, TYPED_MS);
    },
    /** False where it can't be done now: nobody can act there, or the agent drives, and the owner is asked. */
    drive(input: Input): boolean {
      const browser = core.front();
      if (!isUsable(browser)) return false;
      if (!browser.yours) {
        askTake();
        return false;
      }
      flush();
      send(input);
      return true;
    },
  };
}

export type Inputs = ReturnType<typeof createInputs>;
