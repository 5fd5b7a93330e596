import { asMessage, runOf, startRun, Unheard } from "../chat/run";
import { chatId } from "../chat/server-log";
import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { JobLine } from "./parts";

/** Sends what stands in the message box to a job that works. It reads it with its next step. */
export function createAnswering(
  { chat, storage, toast }: Pick<ConsoleHost, "chat" | "storage" | "toast">,
  later: Later,
): JobLine["answerJob"] {
  async function send(id: string, message: string): Promise<void> {
    const sentAs = chatId();
    const options = { method: "POST", json: { id, message }, headers: asMessage(sentAs) };
    try {
      await startRun(() => storage.apiJSON("job/reply", options));
    } catch (error) {
      const run = error instanceof Unheard ? await runOf(storage.apiJSON, sentAs).catch(() => null) : null;
      if (!run?.jobs.includes(id)) throw error; // else it came, and only the answer was lost
    }
  }

  return async (job, text, files) => {
    const { asking, form, log } = later();
    if (asking.answering || !(text || files.length) || form.tooOldForMerro()) return;
    const hadQuestion = !!job.question;
    const hold = (on: boolean) => {
      asking.answering = on;
      asking.sentAt = performance.now();
      asking.showSend();
    };
    hold(true);
    form.onItsWay = text;
    chat.input.value = "";
    form.autosize();
    form.pending = [];
    form.renderFiles();
    toast("Reading your message…");
    try {
      const attachments = await asking.upload(files);
      const message = asking.userContent({ role: "user", text, at: Date.now(), attachments }, false) || text;
      await send(job.id, message);
      job.question = "";
      job.answered = true;
      const read = "It reads it with its next step.";
      toast(hadQuestion ? `Your answer went to Merro. ${read}` : "Sent. Merro reads it with its next step.");
      if (asking.liveJob() === job) log.queueLive();
      else later().follower.carriedOn(job.id); // it had stopped for its owner meanwhile
    } catch (error) {
      form.giveBack(text, files);
      toast((error as Error).message || "Corvane couldn't send your answer. Try again.", true);
    } finally {
      form.onItsWay = "";
      hold(false);
    }
  };
}
