import { CorvaneRealms } from "../../frame";
import { hint, layOut, settle } from "./layout";
import { isShowing } from "./polling";
import type { CostsHandle, MerroCostsDeps, MonitorWindow } from "./types";

const POLL_MS = 60_000;
const NUDGE_MS = 200;

function attach({ el, apiJSON, isOpen }: MerroCostsDeps): CostsHandle {
  const body = layOut(el, { name: "costs", title: "Costs", picture: "costs" });
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isBusy = false;
  let data: unknown = null;

  /** Asks, and goes on asking once a minute until the window is out of sight. */
  async function look(): Promise<void> {
    clearTimeout(timer);
    if (isBusy || !isShowing({ el, isOpen })) return;
    isBusy = true;
    try {
      const [{ costs }, answer] = await Promise.all([import("./costs-list"), apiJSON("costs")]);
      settle(body, costs(answer));
      data = answer;
    } catch {
      // What is there stays: it is asked again soon.
      if (!data) settle(body, [hint("Corvane couldn't get the costs just now. It will try again.")]);
    }
    isBusy = false;
    timer = setTimeout(look, POLL_MS);
  }

  function nudge(): void {
    if (isBusy) return;
    clearTimeout(timer);
    timer = setTimeout(look, NUDGE_MS);
  }

  CorvaneRealms.on("visibilitychange", () => {
    if (isShowing({ el, isOpen })) void look();
  });

  return {
    look,
    nudge,
    get data() {
      return data;
    },
  };
}

export const MerroCosts: MonitorWindow<MerroCostsDeps, CostsHandle> = { attach };
