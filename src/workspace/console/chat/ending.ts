import type { ReplyMessage } from "../../../agent/types";
import { messageOf } from "../../../base";
import type { Later } from "../context";
import type { LiveReply } from "../types";
import type { Asking } from "./parts";
import { endReply, isReply, wasInterrupted } from "./replies";
import { NotSent, Unheard } from "./run";

interface Needs extends Pick<Asking, "showSend" | "connected"> {
  takeUp(live: LiveReply): Promise<void>;
  stays(): Promise<void>;
}

/** What else is done for an ask that the owner called off, that never left, or of which nobody knows where it got to. */
interface Failed {
  cancelled?(): void;
  notSent?(): void;
  unheard?(): void;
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
      if (error instanceof NotSent && !isStop) failed.notSent?.();
      if (error instanceof Unheard) failed.unheard?.();
      else {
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
    await toItsEnd(live, () => takeUp(live), { notSent: () => giveBackQuestion(msg) });
  }

  function giveBackQuestion(reply: ReplyMessage): void {
    const { store, form } = later();
    const question = store.messages[store.messages.indexOf(reply) - 1];
    if (question?.role === "user" && !question.shown) form.giveBack(question.text);
  }

  return { toItsEnd, resume };
}
