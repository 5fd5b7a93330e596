import { h } from "../../base";
import { given } from "./given";
import { hint, layOut } from "./layout";
import { keepAsking } from "./polling";
import type { MonitorWindow, SideWindowDeps, SideWindowHandle } from "./types";
import type { WorkersBoard } from "./workers-board";

const POLL_MS = 2000;

function attach({ el, api, isOpen, trainer }: SideWindowDeps): SideWindowHandle {
  const tools = h("div", { class: "monitor-tools" });
  const body = layOut(el, { name: "workers", title: "Merro's Workers", picture: "person" }, tools);
  body.append(hint("Reading Merro's workers…"));
  let board: WorkersBoard | null = null;

  async function ask(): Promise<void> {
    try {
      board ??= (await import("./workers-board")).createBoard({
        tools,
        body,
        isTrainer: !!trainer,
        look: () => look(),
      });
      board.show(given(await api(`workers${board.query()}`)));
    } catch {
      if (board) board.failed();
      else body.replaceChildren(hint("Merro's workers couldn't be read just now. Corvane will try again."));
    }
  }

  const look = keepAsking({ el, isOpen, ask, pace: () => POLL_MS });
  return {
    refresh: () => void look(),
    get current() {
      return board?.current ?? null;
    },
  };
}

export const MerroWorkers: MonitorWindow<SideWindowDeps, SideWindowHandle> = { attach };
