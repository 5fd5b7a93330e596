import { messageOf } from "../../../base";
import type { ApiError } from "../../../store";
import type { Later } from "../context";
import type { LiveReply } from "../types";
import type { Asking } from "./parts";
import { endReply, isReply, wasInterrupted } from "./replies";

/** The line broke, or what stands before the server had waited enough, before it answered. */
const mayHaveArrived = ({ offline, status = 0 }: Partial<ApiError>): boolean => !!offline || status >= 500;

interface Needs extends Pick<Asking, "showSend" | "connected"> {
  takeUp(live: LiveReply): Promise<void>;
}

/** How replies end, and how one goes on whose page was closed before its end. */
export function createEnding(state: Pick<Asking, "live">, { showSend, connected, takeUp }: Needs, later: Later) {
  /** Never rejects: whatever happens ends on the reply. `cancelled` runs where the owner called the ask off. */
  async function toItsEnd(live: LiveReply, work: () => Promise<void>, cancelled?: () => void): Promise<void> {
    const { msg, ctrl } = live;
    try {
      await work();
    } catch (error) {
      // A job's start doesn't hear Stop: what it fails with is no stop.
      const isStop = ctrl.signal.aborted && (!live.starting || error === ctrl.signal.reason);
      const isCancelled = (error as { cancelled?: boolean }).cancelled === true;
      if (isCancelled) cancelled?.();
      if (isCancelled || isStop) msg.stopped = true;
      else msg.error = messageOf(error);
      if (!mayHaveArrived(error as ApiError)) delete msg.toJob; // else the job may have started all the same
    }
    finish(live);
  }

  function finish(live: LiveReply): void {
    const { msg } = live;
    const { marks, actions, jobLine, store, log, following, taskStrip, progress } = later();
    endReply(msg);
    msg.elapsed = Date.now() - (live.sentAt ?? msg.at);
    if (state.live?.msg === msg) {
      state.live = null;
      showSend();
    }
    try {
      marks.showWorking();
      void progress.progEnd(msg);
      if (!msg.error && !msg.stopped && !msg.job?.left) actions.runMerroActions(msg);
      if (!msg.job?.left) jobLine.jobNotice(msg);
    } finally {
      store.saveChat(); // whatever fails above, the words are kept
      log.renderChat();
    }
    log.chatBar.unread();
    following.followProjectChat("end");
    void taskStrip.showMenuTask();
  }

  async function resume(): Promise<void> {
    const { store, follower, progress, log } = later();
    if (state.live || !connected()) return;
    const msg = store.messages.findLast((message) => isReply(message) && wasInterrupted(message) && !message.toJob);
    if (!msg || !isReply(msg)) return follower.resumeJob();
    const live = { msg, ctrl: new AbortController() };
    state.live = live;
    msg.streaming = true;
    progress.progBegin(msg);
    showSend();
    log.renderChat();
    await toItsEnd(live, () => takeUp(live));
  }

  return { toItsEnd, resume };
}
