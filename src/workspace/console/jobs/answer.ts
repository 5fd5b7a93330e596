import { CorvaneJobWords } from "../../../agent/replies";
import { messageOf } from "../../../base";
import { chatOf } from "../chat/asking/inquiry";
import { hearLeaving } from "../chat/asking/leaving";
import { keptList } from "../chat/kept/list";
import type { Carried } from "../chat/parts";
import { isReply } from "../chat/replies";
import type { Later } from "../context";
import type { ChatMessage, ConsoleHost } from "../types";
import type { JobLine } from "./parts";

/** What the owner wrote to a job at work, until it is known whether it came. */
interface Answer {
  id: string;
  text: string;
  /** What it answers, if anything was asked. */
  question?: string;
  /** Their names. */
  files: readonly string[];
  /** The project whose chat it was written in, and the job's reply there. */
  chat: string;
  replyAt?: number;
  message: Carried;
}

/** Sends what stands in the message box to a job that works, which reads it with its next step; and stops the job. */
export function createAnswering(
  { chat, toast, settings }: Pick<ConsoleHost, "chat" | "toast" | "settings">,
  later: Later,
): Pick<JobLine, "isAnswering" | "answerJob" | "noteAnswer" | "stopJob" | "findAnswers"> {
  const stays = hearLeaving();
  /** Of this page, and what another had on its way as it was closed. */
  const onTheirWay = new Map<string, Answer>();
  const left = keptList<Answer>(settings, "merroAnswers");
  /** The job whose stop is out. */
  let stopping = "";
  /** The one that holds the send button. */
  let sending: { answer: Answer; taken: AbortController } | null = null;

  addEventListener("pagehide", () => {
    for (const answer of onTheirWay.values()) left.put(answer);
  });
  addEventListener("pageshow", () => {
    for (const id of onTheirWay.keys()) left.drop(id); // the browser kept the page, and it goes on
  });

  const answerJob: JobLine["answerJob"] = async (job, text, files) => {
    const { asking, errands, form, log, store } = later();
    if (sending || !(text || files.length) || form.tooOldForMerro()) return;
    const { question } = job;
    const names = files.map(({ name }) => name);
    const message = errands.messageAlone("job/reply", { id: job.id, message: text, files: names });
    const replyAt = asking.live?.msg.at;
    const answer = { id: message.id!, text, question, files: names, chat: store.chatAt, replyAt, message };
    const taken = new AbortController();
    const hold = (held: typeof sending) => {
      sending = held;
      asking.sentAt = performance.now();
      asking.showSend();
    };
    hold({ answer, taken });
    onTheirWay.set(answer.id, answer);
    chat.input.value = "";
    form.autosize();
    form.pending = [];
    form.renderFiles();
    toast("Reading your message…");
    try {
      const attachments = await asking.upload(files, taken.signal);
      const words = asking.userContent({ role: "user", text, at: Date.now(), attachments }, false) || text;
      await errands.post("job/reply", { id: job.id, message: words }, { message, signal: taken.signal });
      job.question = "";
      job.answered = true;
      note(answer);
      const read = "It reads it with its next step.";
      toast(question ? `Your answer went to Merro. ${read}` : "Sent. Merro reads it with its next step.");
      if (asking.liveJob() === job) log.queueLive();
      else later().follower.carriedOn(job.id); // it had stopped for its owner meanwhile
    } catch (error) {
      await stays();
      form.giveBack(text, files);
      if (!taken.signal.aborted) toast(messageOf(error) || "Corvane couldn't send your answer. Try again.", true);
    } finally {
      onTheirWay.delete(answer.id);
      hold(null);
    }
  };

  /** What was asked, and what came back: the job's line holds neither any more. A note goes to nobody. */
  function note({ text, question, files, chat, replyAt }: Omit<Answer, "id" | "message">): void {
    const words = [text, files.length > 0 && `📎 ${files.join(", ")}`].filter(Boolean).join(" ");
    const notes = [question && CorvaneJobWords.asks(question), `You ${question ? "answered" : "wrote"}: ${words}`];
    const now = Date.now();
    later().store.add(
      chat,
      notes.flatMap((text, place): ChatMessage[] => (text ? [{ role: "note", text, at: now + place, replyAt }] : [])),
    );
    later().log.renderNews();
  }

  const noteAnswer: JobLine["noteAnswer"] = ({ id, project }, text, question) => {
    const { store } = later();
    for (const chat of new Set([store.chatAt, project?.map ?? ""])) {
      const reply = chatOf({ map: chat }, store)
        .filter(isReply)
        .findLast(({ job }) => job?.id === id);
      if (reply) note({ text, question, files: [], chat, replyAt: reply.at });
    }
  };

  /** An answer that hasn't left is taken back. One that has would set the job going again: it is stopped with it. */
  const stopJob: JobLine["stopJob"] = ({ id }) => {
    const { errands } = later();
    if (sending) errands.stop(sending.answer.message);
    sending?.taken.abort();
    if (stopping === id) return; // pressed twice
    stopping = id;
    const say = (error: Error & { stopUnreached?: boolean }) =>
      toast(error.stopUnreached ? error.message : `Couldn't stop it: ${messageOf(error)}`, true, 8000);
    void errands
      .stopJob(id)
      .catch(say)
      .finally(() => {
        stopping = "";
      });
  };

  function findAnswers(): void {
    const { chatAt } = later().store;
    for (const answer of left.all().filter(({ chat }) => chat === chatAt)) void find(answer);
  }

  async function find(answer: Answer): Promise<void> {
    const { id, text, files, message } = answer;
    const { errands, form, store } = later();
    left.drop(id);
    onTheirWay.set(id, answer);
    errands.tell(message, { it: "page closed", at: Date.now() });
    const { fate } = await errands.untilKnown(message);
    onTheirWay.delete(id);
    if (fate.is === "begun") {
      toast(`Merro got what you sent: "${text || files.join(", ")}"`);
      note(answer);
    } else if (store.chatAt !== answer.chat)
      left.put(answer); // until that chat is shown again
    else {
      form.giveBack(text);
      if (files.length)
        toast(`Your answer didn't reach Merro. Attach ${files.join(", ")} again, then send it.`, true, 8000);
    }
  }

  return { isAnswering: () => sending !== null, answerJob, noteAnswer, stopJob, findAnswers };
}
