import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import type { JobLine } from "./parts";

/** Sends what stands in the message box to a job that works. It reads it with its next step. */
export function createAnswering(
  { chat, toast }: Pick<ConsoleHost, "chat" | "toast">,
  later: Later,
): Pick<JobLine, "answerJob" | "answerLeft"> {
  const answerJob: JobLine["answerJob"] = async (job, text, files) => {
    const { asking, errands, form, log } = later();
    if (asking.answering || !(text || files.length) || form.tooOldForMerro()) return;
    const hadQuestion = !!job.question;
    const hold = (on: boolean) => {
      asking.answering = on;
      asking.sentAt = performance.now();
      asking.showSend();
    };
    hold(true);
    form.onItsWay = { text, message: {} }; // its files go first
    chat.input.value = "";
    form.autosize();
    form.pending = [];
    form.renderFiles();
    toast("Reading your message…");
    try {
      const attachments = await asking.upload(files);
      const message = asking.userContent({ role: "user", text, at: Date.now(), attachments }, false) || text;
      const json = { id: job.id, message };
      const sent = errands.messageAlone("job/reply", json);
      form.onItsWay.message = sent;
      await errands.post("job/reply", json, { message: sent });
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
      form.onItsWay = null;
      hold(false);
    }
  };

  const answerLeft: JobLine["answerLeft"] = async ({ text, message }) => {
    const { errands, form } = later();
    if (message.errand) errands.tell(message, { it: "page closed", at: Date.now() });
    const errand = message.errand && (await errands.untilKnown(message));
    if (errand?.fate.is === "begun") toast(`Merro got what you sent: "${text}"`);
    else form.giveBack(text);
  };

  return { answerJob, answerLeft };
}
