import { CorvaneJobWords } from "../../../agent/replies";
import type { AutoJob } from "../../../agent/types";
import { listOf, recordOf } from "../../../base";
import type { ApiError } from "../../../store";
import { Unheard } from "../chat/asking/errands";
import type { Carried } from "../chat/parts";
import type { Later } from "../context";
import type { UserMessage } from "../types";
import { createJobPost } from "./carry-on";
import type { Jobs, StartedJob } from "./parts";

const TITLE_LENGTH = 60;

/** What each message to a job says of the conversation that it belongs to. */
interface Belonging {
  conversation?: string;
  menu?: string;
  task_ref?: string;
}

/** The chat's message, and what ends the wait for its answer. */
interface Sent {
  message: Carried;
  signal?: AbortSignal;
}

export function createJobs(later: Later<"asking" | "auto" | "store" | "errands">): Jobs {
  const jobPost = createJobPost(later);

  const startJob: Jobs["startJob"] = async (message, history, project, previous, { press, choice, signal } = {}) => {
    const { asking, auto, store } = later();
    const map = project.map ?? "";
    const text = asking.userContent(message, true);
    const belonging = { ...(!map && { conversation: store.chatConv() }), ...taskOf(message) };

    const sent = { message, signal };
    let startsNew = false;
    const last = previous?.job;
    if (last && !CorvaneJobWords.OPEN.has(last.status) && (last.map ?? "") === map) {
      const way = { press, auto: auto.autoOn, ...belonging };
      const carried = press === "checkpoint" ? await choose(last, sent, choice) : await reply(last, sent, text, way);
      if (carried !== "gone" && carried !== "new") return carried;
      startsNew = carried === "new";
    }
    if (!auto.autoOn) return { chat: true };
    const title = map ? store.projName(map) : titleOf(message.text);
    const before = history.slice(0, -1);
    const item = { title, project, message: text, history: before, ...belonging, auto: true };
    return begin(item, sent, startsNew, map);
  };

  const choose = (job: AutoJob, sent: Sent, choice?: string) =>
    carry(job, sent, "job/checkpoint", { id: job.id, choice, at: CorvaneJobWords.checkpointAt(job) });

  const reply = (job: AutoJob, sent: Sent, message: string, way: object & { press?: string }) =>
    carry(job, sent, "job/reply", { id: job.id, message, chat: true, ...way }, !way.press);

  /** "gone": the server no longer has the job. */
  async function carry(
    job: AutoJob,
    sent: Sent,
    path: string,
    json: object,
    allowNew = false,
  ): Promise<StartedJob | "gone" | "new"> {
    let answer: Awaited<ReturnType<Jobs["jobPost"]>>;
    try {
      answer = await jobPost(path, json, { ...sent, allowNew });
    } catch (error) {
      if ((error as ApiError).status === 404) return "gone";
      throw error;
    }
    if (!answer) throw cancelled();
    if (answer.startNew) return "new";
    if (answer.chat) return { chat: true };
    const { id = job.id, n = 0, turns = 0, left_alone = "" } = answer;
    return { id, n, turns, map: job.map ?? "", leftAlone: String(left_alone ?? "") };
  }

  async function begin(item: object, sent: Sent, startsNew: boolean, map: string): Promise<StartedJob> {
    const fresh = { jobs: [item], start_new: true };
    let answer = await jobPost("jobs", startsNew ? fresh : { jobs: [item] }, { ...sent, allowNew: true });
    if (answer?.startNew) answer = await jobPost("jobs", fresh, sent);
    if (!answer) throw cancelled();
    const { id, n = 0, turns = 0 } = recordOf(listOf(answer.jobs)[0]) as Partial<AutoJob>;
    if (!id) throw new Unheard(); // something was started, and it isn't known what
    return { id, n, turns, map };
  }

  return { canAuto: () => later().asking.connected(), startJob, jobPost };
}

const taskOf = ({ task, taskRef }: UserMessage): Belonging =>
  task ? { menu: task, ...(taskRef && { task_ref: taskRef }) } : {};

/** The message's first line. Cut by whole characters: half of one is no text. */
export function titleOf(text: string): string {
  const first = text.trim().split(/\r?\n/)[0] ?? "";
  return [...first].slice(0, TITLE_LENGTH).join("") || "New job";
}

const cancelled = (): Error => Object.assign(new Error("Not carried on: you chose Cancel."), { cancelled: true });
