import { messageOf } from "../../base";
import type { FinderHost } from "./types";

/** Runs the owner's requests, one at a time. */
export interface Requests {
  /** What the request gives, or null: it failed and the status line says why, or nobody waits for it any more. */
  busy<T>(request: () => Promise<T>): Promise<T | null>;
  /** Whatever is under way says and gives nothing more. */
  stop(): void;
}

/** Nothing in `element` can be pressed meanwhile, or a second press would make a second source. */
export function requestsFrom(element: HTMLElement, host: Pick<FinderHost, "setStatus" | "setBusy">): Requests {
  let running = 0;
  let stopped = false;

  function begin(): () => void {
    const focused = element.ownerDocument.activeElement as HTMLElement | null;
    const holds = element.contains(focused);
    running++;
    element.inert = true;
    host.setBusy(true);
    return () => {
      if (--running) return;
      element.inert = false;
      host.setBusy(false);
      if (holds && focused?.isConnected) focused.focus({ preventScroll: true });
    };
  }

  return {
    async busy(request) {
      if (stopped) return null;
      host.setStatus("");
      const end = begin();
      try {
        const answer = await request();
        return stopped ? null : answer;
      } catch (error) {
        if (!stopped) host.setStatus(messageOf(error), true);
        return null;
      } finally {
        if (!stopped) end();
      }
    },
    stop() {
      if (running && !stopped) host.setBusy(false);
      stopped = true;
    },
  };
}
