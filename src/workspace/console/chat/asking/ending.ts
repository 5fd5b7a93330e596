import type { ReplyMessage } from "../../../../agent/types";
import { messageOf } from "../../../../base";
import type { ApiError } from "../../../../store";
import type { Later } from "../../context";
import type { ChatMessage, LiveReply, UserMessage } from "../../types";
import type { Asking } from "../parts";
import { endReply, isReply } from "../replies";
import { hasNotLeft } from "./errand";
import { NotSent } from "./errands";
import { carry } from "./other-pages";

interface Needs extends Pick<Asking, "showSend" | "connected"> {
  /** Goes on with what is known of the message, or will be. */
  goOn(live: LiveReply): Promise<void>;
  stays(): Promise<void>;
}

/** What else is done for an ask that the owner called off, or that never left. */
interface Failed {
  cancelled?(): void;
  notSent?(): void;
}

/** How replies end, and how one goes on whose page was closed before its end. */
export function createEnding(state: Pick<Asking, "live">, { showSend, connected, goOn, stays }: Needs, later: Later) {
  /** Never rejects: whatever happens ends on the reply. */
  async function toItsEnd(live: LiveReply, work: () => Promise<void>, failed: Failed = {}): Promise<void> {
    const { msg, ctrl, question } = live;
    let isTooOld = false;
    try {
      await work();
    } catch (error) {
      await stays();
      const isStop = ctrl.signal.aborted;
      const isCancelled = (error as { cancelled?: boolean }).cancelled === true;
      if (isCancelled) failed.cancelled?.();
      if (isCancelled || isStop) msg.stopped = true;
      else msg.error = messageOf(error, { triesAgain: true });
      const isHere = !!question?.errand && hasNotLeft(question.errand);
      const wasCalledOff = isHere && !isCancelled && ctrl.signal.reason !== "leave";
      if (isStop ? wasCalledOff : error instanceof NotSent) {
        if (question) later().errands.tell(question, { it: "never left" });
        failed.notSent?.();
      }
      isTooOld = (error as ApiError).update === true;
    }
    if (question && !isTooOld) later().errands.end(question); // else the page goes on with it once it is reloaded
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
    const { store, follower, progress, log, errands, form } = later();
    if (state.live || !connected()) return;
    const question = openQuestion(store.messages);
    if (question?.errand?.stop) {
      errands.stop(question); // nobody waits for it any more
      return resume();
    }
    const letGo = question && (await carry(question.id!));
    if (!question || !letGo) return follower.resumeJob();
    if (state.live || openQuestion(store.messages) !== question) return letGo(); // meanwhile
    const msg = store.messages[store.messages.indexOf(question) + 1] as ReplyMessage;
    const live: LiveReply = { msg, question, ctrl: new AbortController(), starting: question.errand!.to !== "turn" };
    state.live = live;
    errands.tell(question, { it: "page closed", at: Date.now() });
    if (question.errand!.fate.is === "begun") form.takeOut(question.text, question.files);
    delete msg.error;
    msg.streaming = true;
    progress.progBegin(msg);
    showSend();
    log.renderNews();
    await toItsEnd(live, () => goOn(live), { notSent: () => putBack(question, live) }).finally(letGo);
  }

  /** The words stand in the message box again. A page that was reloaded has lost the files. */
  function putBack({ text, shown, files }: UserMessage, { msg }: LiveReply): void {
    if (files?.length) msg.error = `This didn't reach Merro. Attach ${files.join(", ")} again, then send it.`;
    if (!shown && later().store.messages.at(-1) === msg) later().form.giveBack(text);
  }

  return { toItsEnd, resume };
}

/** The newest message whose reply was under way as its page was closed. */
export function openQuestion(messages: readonly ChatMessage[]): UserMessage | null {
  const isOpen = (message: ChatMessage, place: number): message is UserMessage => {
    const reply = messages[place + 1];
    if (message.role !== "user" || !message.errand || !reply || !isReply(reply)) return false;
    const { is } = message.errand.fate;
    return is === "on its way" || is === "begun" || reply.elapsed === undefined;
  };
  return messages.findLast((message, place): message is UserMessage => isOpen(message, place)) ?? null;
}
