import type { ReplyMessage } from "../../../agent/types";
import { messageOf } from "../../../base";
import type { Later } from "../context";
import type { LiveReply } from "../types";
import { putBack } from "./not-sent";
import type { Asking } from "./parts";
import { endReply, hasLeft, isReply, wasInterrupted } from "./replies";
import { NotSent, Unheard } from "./run";

/** A tab that sends files for so long is taken for one that crashed. */
const FILES_WITHIN_MS = 10 * 60_000;

interface Needs extends Pick<Asking, "showSend" | "connected"> {
  takeUp(live: LiveReply): Promise<void>;
  stays(): Promise<void>;
}

/** What else is done for an ask that the owner called off, or that never left. */
interface Failed {
  cancelled?(): void;
  notSent?(): void;
}

/** How replies end, and how one goes on whose page was closed before its end. */
export function createEnding(state: Pick<Asking, "live">, { showSend, connected, takeUp, stays }: Needs, later: Later) {
  /** Never rejects: whatever happens ends on the reply. */
  async function toItsEnd(live: LiveReply, work: () => Promise<void>, failed: Failed = {}): Promise<void> {
    const { msg, ctrl } = live;
    try {
      await work();
    } catch (error) {
      await stays();
      // A job's start doesn't hear Stop: what it fails with is no stop.
      const isStop = ctrl.signal.aborted && (!live.starting || error === ctrl.signal.reason);
      const isCancelled = (error as { cancelled?: boolean }).cancelled === true;
      if (isCancelled) failed.cancelled?.();
      if (isCancelled || isStop) msg.stopped = true;
      else msg.error = messageOf(error);
      if (error instanceof NotSent && !isStop) {
        msg.unsent = true;
        failed.notSent?.();
      }
      if (!(error instanceof Unheard)) {
        delete msg.toJob; // else the job may have started all the same
        delete msg.jobsBefore;
      }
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
      log.renderNews();
    }
    log.chatBar.unread();
    following.followProjectChat("end");
    void taskStrip.showMenuTask();
  }

  async function resume(): Promise<void> {
    const { store, follower, progress, log } = later();
    if (state.live || !connected()) return;
    const msg = store.messages.filter(isReply).findLast((reply) => wasInterrupted(reply) && !isElsewhere(reply));
    if (!msg) return follower.resumeJob();
    const live = { msg, ctrl: new AbortController() };
    state.live = live;
    msg.streaming = true;
    progress.progBegin(msg);
    showSend();
    log.renderNews();
    await toItsEnd(live, () => takeUp(live), { notSent: () => putBack(msg, later()) });
  }

  return { toItsEnd, resume };
}

/** It went to a job, which the server's list of jobs will tell; or another tab is still sending its files. */
const isElsewhere = (reply: ReplyMessage): boolean =>
  hasLeft(reply) ? !!reply.toJob : !reply.unsent && Math.abs(Date.now() - reply.at) < FILES_WITHIN_MS;
