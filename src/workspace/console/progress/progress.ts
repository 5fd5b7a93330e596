import { MerroProgress } from "../../../agent";
import type { ReplyMessage } from "../../../agent/types";
import { isReply } from "../chat/replies";
import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { ChatProgress } from "./parts";
import { createReplay } from "./replay";

/** What a reply's work has added to the project: compared each time the project is read again. */
export function createProgress(
  host: ConsoleHost,
  later: Later<"asking" | "log" | "store" | "following">,
): ChatProgress {
  const { chain, chainView, map, manager, edition, toast } = host;
  const replayMap = createReplay(host);

  const progSnap = () => MerroProgress.snapshot(chain.doc, map.doc);

  function progBegin(reply: ReplyMessage): void {
    if (!edition.MERRO || reply.prog) return;
    MerroProgress.begin(reply, progSnap());
    // A chain of title that is still being read was there before the reply: it is compared from its reading on.
    const isUnread = !!map.doc?.chain && !chain.doc;
    Object.assign(reply.prog ?? {}, { path: chain.path, ...(isUnread && { last: null }) });
  }

  function progressTick(): void {
    const { asking, store } = later();
    observe(asking.live?.msg);
    // What stands under the earlier replies follows too: a deed was verified, or its project is open again.
    for (const reply of store.messages) if (isReply(reply) && reply.prog) progressEl(reply);
  }

  function observe(reply: ReplyMessage | undefined): void {
    const progress = reply?.prog;
    if (!reply?.streaming || !progress) return;
    if (progress.path && !chain.path) return; // the project isn't open now: opened again, nothing of it is new
    if (!later().following.isAboutOpen()) return; // another one is, which the owner went to
    const snapshot = progSnap();
    if (progress.path && chain.path && chain.path !== progress.path) {
      // The reply led to another project. What that had before isn't this reply's work.
      progress.last = snapshot;
      progress.base = { lines: snapshot.lines };
      progress.path = chain.path;
      return;
    }
    if (chain.path) progress.path = chain.path; // also a project that the agent has just begun
    if (MerroProgress.observe(reply, snapshot)) later().log.queueLive();
  }

  function check(id: string): void {
    if (!chain.graph?.events.has(id)) {
      toast("That deed isn't in the open project.", true);
      return;
    }
    for (const window of ["chain", "doc"]) manager.open(window);
    chainView.select(id);
  }

  /** Only the reply's own project can say how its deeds stand: another has deeds of the same ids. */
  function progressEl(reply: ReplyMessage): HTMLElement {
    const deeds = chain.path && reply.prog?.path === chain.path ? chain.graph?.events : undefined;
    return MerroProgress.el(reply, {
      verified: (id) => deeds?.get(id)?.src.status === "verified",
      onCheck: deeds && check,
      onReplay: replayMap,
    });
  }

  return { progSnap, progBegin, progressTick, progressEl, replayMap };
}
