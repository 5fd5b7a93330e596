import { MerroWorking } from "../../../agent/replies";
import type { ReplyMessage } from "../../../agent/types";
import { isUnheard } from "../chat/replies";
import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import { createChip } from "./chip";
import type { WorkingMarks } from "./parts";

const TICK_MS = 1000;
const PANES = ["mapPane", "chainPane"] as const;

/** The job isn't worked on while its server is away: no picture of work that isn't happening. */
const AT_REST = new Set(["asleep", "down", "stopheld", "stopheld_down"]);

/** Shows the agent at work: its card under the chat, a chip while the chat is closed, and the window it works on. */
export function createMarks(host: ConsoleHost, later: Later<"asking" | "log">): WorkingMarks {
  const { chat, manager } = host;
  const chip = createChip(() => {
    later().log.chatBar.setShown(true);
    showWorking();
  });
  let ticking: ReturnType<typeof setInterval> | undefined;

  function showWorking(): void {
    const { asking } = later();
    asking.showSend();
    const reply = isUnheard(asking.live) ? null : atWork(asking.live?.msg);
    putCard(reply);
    if (reply) host.work?.follow(reply);

    const shown = reply && MerroWorking.current(reply);
    const paneId = shown && MerroWorking.WINDOW[shown.kind];
    chat.el.classList.toggle("merro-at-work", !!shown);
    for (const id of PANES) host.pane(id)?.classList.toggle("merro-here", id === paneId);
    chip.show(reply && shown && !manager.isOpen("chat") ? { ...shown, since: reply.at } : null);
    tick(!!asking.live);
  }

  /** Put there once and never moved, so that its picture runs on. */
  function putCard(reply: ReplyMessage | null): void {
    const card = reply && MerroWorking.card(reply);
    if (!card) chat.dock.replaceChildren();
    else if (card.parentNode !== chat.dock) chat.dock.replaceChildren(card);
    chat.dock.hidden = !card;
  }

  /** For the chip's clock, and for a step that has just ended. */
  function tick(on: boolean): void {
    if (on === (ticking !== undefined)) return;
    if (on) ticking = setInterval(showWorking, TICK_MS);
    else {
      clearInterval(ticking);
      ticking = undefined;
    }
  }

  return { showWorking };
}

const atWork = (reply: ReplyMessage | undefined): ReplyMessage | null =>
  reply?.streaming && !AT_REST.has(reply.job?.away ?? "") ? reply : null;
