import type { LiveReply } from "../types";
import type { JobFollower } from "./parts";

/** How the owner wants the followed job to go on, as the pass that comes next finds it. */
export interface HeardStop {
  /** Let go of: the job itself carries on. */
  readonly isLeft: boolean;
  /** The stop is kept for a server that is asleep, or down. */
  readonly held: "asleep" | "down" | null;
  /** The server has taken the stop. */
  readonly isTaken: boolean;
  /** The job goes on all the same, as an answer sent just then has it do: any press since then counts. */
  goesOn(): void;
  /** Until the time is over, or there is something to hear. */
  wait(ms: number): Promise<void>;
}

/**
 * Hears the presses that end a live reply, and stops its job. A stop is sent once: the next press counts only after one
 * that failed, or that the job has outlived.
 */
export function hearStop(
  live: LiveReply,
  stop: () => ReturnType<JobFollower["stopJob"]>,
  failed: (error: unknown) => void,
): HeardStop {
  let isLeft = false;
  let held: HeardStop["held"] = null;
  let isStopping = false;
  let isTaken = false;
  let isAsked = false;
  let rouse = () => {};

  function listen(): void {
    const { signal } = live.ctrl;
    if (signal.aborted) hear(signal);
    else signal.addEventListener("abort", () => hear(signal), { once: true });
  }

  function hear({ reason }: AbortSignal): void {
    if (reason === "leave") isLeft = true;
    else {
      live.ctrl = new AbortController(); // an aborted one couldn't tell of the next press, nor of "leave"
      listen();
      if (isStopping) isAsked = isTaken;
      else void send();
    }
    rouse();
  }

  async function send(): Promise<void> {
    isStopping = true;
    try {
      const answer = await stop();
      isTaken = true;
      if (answer.held) held = answer.down ? "down" : "asleep";
    } catch (error) {
      isStopping = false;
      failed(error);
    }
    rouse();
  }

  listen();
  return {
    get isLeft() {
      return isLeft;
    },
    get held() {
      return held;
    },
    get isTaken() {
      return isTaken;
    },
    goesOn() {
      isStopping = isTaken = false;
      if (isAsked) void send();
      isAsked = false;
    },
    wait: (ms: number) =>
      new Promise<void>((over) => {
        if (isLeft || held) return over(); // heard during the look
        const timer = setTimeout(over, ms);
        rouse = () => {
          clearTimeout(timer);
          over();
        };
      }),
  };
}
