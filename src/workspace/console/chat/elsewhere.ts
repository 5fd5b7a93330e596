import { CorvaneJobWords } from "../../../agent";
import type { AutoJob, JobRecord, ReplyMessage } from "../../../agent/types";
import { h, isRecord, listOf, recordOf } from "../../../base";
import type { Later } from "../context";
import { openJob } from "../jobs/current-job";
import type { ConsoleHost } from "../types";
import { lostStart, startedAfterAll } from "./lost-start";
import type { ProjectFollowing } from "./parts";
import { isReply } from "./replies";
import { CUT_OFF } from "./turn";

const TICK_MS = 5000;
const LOOK_AFTER_MS = 15_000;

type Host = Pick<ConsoleHost, "map" | "storage" | "chat" | "commands">;

/** The server's jobs: those in other projects are named above the chat. `leaveFor` runs before one of those is opened. */
export function createElsewhere(
  { map, storage, chat, commands }: Host,
  later: Later,
  leaveFor: (map: string) => void,
): Pick<ProjectFollowing, "noteOtherJobs" | "foundStart" | "projectJob"> {
  let jobs: readonly JobRecord[] = [];
  let lookedAt = 0;
  let there = "";

  const words = h("span");
  const go = h("button", { type: "button", class: "btn small" });
  const strip = h("div", { class: "chat-strip" }, words, go);
  go.addEventListener("click", () => {
    if (!there) return void commands.run("merro.jobs");
    leaveFor(there);
    void map.open(there);
  });

  setInterval(() => {
    if (document.hidden || !later().asking.agentAnswers()) return;
    later().store.readBackLate();
    if (Date.now() - lookedAt <= LOOK_AFTER_MS) return;
    void noteOtherJobs();
    void later().taskStrip.showMenuTask();
  }, TICK_MS);

  async function noteOtherJobs(): Promise<void> {
    const { store, asking, down } = later();
    if (!asking.agentAnswers()) return;
    lookedAt = Date.now();
    const lost = lostStart(store.messages);
    if (!(await listJobs())) return; // the strip stays as it was
    down.noteDown(jobs);
    if (lost && !asking.live && store.messages.includes(lost)) settle(lost);
    else catchUp();
    showStrip();
  }

  async function listJobs(): Promise<boolean> {
    try {
      jobs = listOf(recordOf(await storage.apiJSON("jobs")).jobs).filter(isRecord) as unknown as JobRecord[];
      return true;
    } catch {
      return false;
    }
  }

  const jobOf = (lost: ReplyMessage) => {
    const { messages, chatAt } = later().store;
    return startedAfterAll(lost, messages, { jobs, map: chatAt, now: Date.now() });
  };

  async function foundStart(): Promise<boolean> {
    const lost = lostStart(later().store.messages);
    if (!lost || !(await listJobs())) return false;
    const job = jobOf(lost);
    return job !== null && job !== "wait";
  }

  /** The chat's job was carried on from another window or device, or by the server itself: it isn't as the chat says. */
  function catchUp(): void {
    const { asking, jobLine, store, follower } = later();
    if (asking.live) return;
    const open = openJob(store.messages);
    if (open && open.job!.away !== "old") return void follower.resumeJob(open); // its server answers again
    const job = jobLine.lastJob()?.job;
    const listed = job && jobs.find(({ id }) => id === job.id);
    if (!listed || CorvaneJobWords.OPEN.has(job.status) || (listed.updated ?? 0) <= (job.updated ?? 0)) return;
    if (listed.status !== job.status || (listed.turns ?? 0) > job.turns) follower.carriedOn(job.id);
  }

  /**
   * The newest is named, before it one that asks its owner something. One of this very project runs unseen too where
   * the chat doesn't follow it: the list of jobs has it.
   */
  function showStrip(): void {
    const { store, asking } = later();
    const unseen = jobs.filter(({ status }) => CorvaneJobWords.OPEN.has(status));
    const isElsewhere = ({ project }: JobRecord) => !!project?.map && project.map !== store.chatAt;
    const asks = unseen.find(CorvaneJobWords.hasQuestion);
    const first = asks ?? unseen.find(isElsewhere) ?? unseen[0];
    if (!first || asking.live?.msg.streaming) {
      strip.remove();
      return;
    }
    const { project, title } = first;
    there = isElsewhere(first) ? project!.map! : "";
    go.textContent = there ? "Go There" : "Jobs…";
    const name = project?.map ? store.projName(project.map) : title ? `"${title}"` : "a job";
    const others = unseen.length > 1 ? ` (and ${unseen.length - 1} more)` : "";
    words.textContent = `${asks ? "Merro needs you on" : "Merro is working on"} ${name}${others}.`;
    chat.strips.append(strip);
  }

  function settle(reply: ReplyMessage): void {
    const { store, log, follower } = later();
    const job = jobOf(reply);
    if (job === "wait") return;
    const stopping = reply.toJob === "stopped";
    delete reply.toJob;
    if (job) {
      delete reply.error;
      reply.job = { id: job.id, status: "queued", n: job.after, turns: 0, map: store.chatAt, stopping };
    } else reply.error ||= CUT_OFF;
    store.saveChat();
    log.renderChat();
    if (job) void follower.resumeJob(reply);
  }

  function projectJob(): JobRecord | AutoJob | null {
    const nowOpen = map.path;
    if (!nowOpen) return null;
    const { store, asking } = later();
    const current = asking.live?.msg.job;
    if (current && current.map === nowOpen) return current;
    const listed = jobs.find(({ project }) => project?.map === nowOpen) ?? null;
    const replies = store.messages.filter(isReply);
    const mine = replies.findLast(({ job }) => job?.id && job.map === nowOpen)?.job ?? null;
    if (!listed || !mine) return listed ?? mine;
    if (listed.id === mine.id) return (mine.updated ?? 0) > (listed.updated ?? 0) ? mine : listed;
    return jobs.some(({ id }) => id === mine.id) ? listed : mine; // or the list is older than the chat's job
  }

  return { noteOtherJobs, foundStart, projectJob };
}
