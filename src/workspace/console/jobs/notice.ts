import { CorvaneJobWords, MerroChat } from "../../../agent/replies";
import type { Later } from "../context";
import type { JobLine } from "./parts";

const ERROR_LENGTH = 240;

/** Calls the owner back when a reply has ended. What the owner stopped is no news. */
export const createJobNotice =
  (later: Later<"notices">): JobLine["jobNotice"] =>
  ({ job, error, stopped, content }) => {
    const { tell } = later().notices;
    if (error) {
      if (!stopped) tell("", CorvaneJobWords.cut(error, ERROR_LENGTH), "Merro stopped");
      return;
    }
    const notice = job && CorvaneJobWords.notice(job);
    if (notice && (!stopped || job.stopKind)) {
      tell("", notice.body, notice.title);
      return;
    }
    if (stopped || job?.status === "stopped") return;
    const said = job && (CorvaneJobWords.say(job) || job.summary);
    tell(job?.status === "waiting" ? "waiting" : "done", said || MerroChat.forMerro(content));
  };
