import { CorvaneJobWords } from "../../../agent";
import type { AutoJob, JobRecord, ReplyMessage } from "../../../agent/types";
import { h, isRecord, listOf, recordOf } from "../../../base";
import type { ApiError } from "../../../store";
import type { Later } from "../context";
import { openJob } from "../jobs/current-job";
import type { ConsoleHost } from "../types";
import { lostStart, type Started, startedAfterAll } from "./lost-start";
import { putBack } from "./not-sent";
import { createOwedStops } from "./owed-stops";
import type { ProjectFollowing } from "./parts";
import { isReply } from "./replies";
import { NEVER_CAME, NOT_SENT, NotSent, type Run, runOf, stopTurn, Unheard } from "./run";

const TICK_MS = 5000;
const LOOK_AFTER_MS = 15_000;

type Host = Pick<ConsoleHost, "map" | "storage" | "chat" | "commands" | "settings">;

/** The server's jobs: those in other projects are named above the chat. `leaveFor` runs before one of those is opened. */
export function createElsewhere(
  { map, storage, chat, commands, settings }: Host,
  later: Later,
  leaveFor: (map: string) => void,
): Pick<ProjectFollowing, "noteOtherJobs" | "beforeStart" | "nameTwins" | "owesStop" | "projectJob"> {
  let jobs: readonly JobRecord[] = [];
  let lookedAt = 0;
  let there = "";
  /** A second job that one press started, beside the one that the chat follows. */
  let twin = "";

  const owed = createOwedStops(settings, stopRun);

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
    const { live } = asking;
    if (!live?.starting || live.ctrl.signal.aborted) void owed.pay(); // else what starts now may be taken for it
    const job = lost && (await jobOf(lost));
    down.noteDown(jobs);
    if (lost && job && !asking.live && store.messages.includes(lost)) settle(lost, job);
    else catchUp();
    showStrip();
  }

  async function readJobs(): Promise<void> {
    jobs = listOf(recordOf(await storage.apiJSON("jobs")).jobs).filter(isRecord) as unknown as JobRecord[];
  }

  const listJobs = (): Promise<boolean> =>
    readJobs().then(
      () => true,
      () => false,
    );

  /** Undefined where the server can't be asked just now. */
  const runBy = async ({ sentAs }: ReplyMessage): Promise<Run | null | undefined> =>
    sentAs ? runOf(storage.apiJSON, sentAs).catch(() => undefined) : null;

  const jobBy = (lost: ReplyMessage, run: Run | null, map = later().store.chatAt): Started =>
    startedAfterAll(lost, later().store.messages, { run, jobs, map, now: Date.now() });

  async function jobOf(lost: ReplyMessage): Promise<Started | undefined> {
    const run = await runBy(lost);
    return run === undefined ? undefined : jobBy(lost, run);
  }

  /** True once there is nothing more to stop. */
  async function stopRun(lost: ReplyMessage, map: string): Promise<boolean> {
    const { follower } = later();
    const run = await runBy(lost);
    if (run === undefined) return false;
    if (run?.turn) return stopTurn(storage.apiJSON, run.turn).then(...YES_OR_NO);
    const job = jobBy(lost, run, map);
    if (typeof job === "string") return job !== "wait";
    const isOver = jobs.some(({ id, status }) => id === job.id && !CorvaneJobWords.OPEN.has(status));
    return isOver || follower.stopJob(job.id).then(...YES_OR_NO);
  }

  const owesStop = (lost: ReplyMessage): void => owed.owe(lost, later().store.chatAt);

  async function beforeStart(): Promise<ReplyMessage["jobsBefore"] | "found"> {
    try {
      await readJobs();
    } catch (error) {
      const { offline, merroCode } = error as ApiError;
      if (offline && !merroCode) throw new NotSent(NOT_SENT); // an agent that sleeps is woken by the message
      return undefined;
    }
    const lost = lostStart(later().store.messages);
    const job = lost && (await jobOf(lost));
    if (job && typeof job === "object") return "found";
    return jobs.map(({ id, status, turns }) => ({ id, status, turns }));
  }

  async function nameTwins(job: string, before: ReplyMessage["jobsBefore"]): Promise<void> {
    if (!before || !(await listJobs())) return;
    const { chatAt } = later().store;
    const isTwin = ({ id, status, project }: JobRecord) =>
      id !== job &&
      CorvaneJobWords.OPEN.has(status) &&
      (project?.map ?? "") === chatAt &&
      !before.some((one) => one.id === id);
    twin = jobs.find(isTwin)?.id ?? "";
    showStrip();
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
    const isLive = !!asking.live?.msg.streaming;
    const unseen = jobs.filter(({ id, status }) => CorvaneJobWords.OPEN.has(status) && (!isLive || id === twin));
    const isElsewhere = ({ project }: JobRecord) => !!project?.map && project.map !== store.chatAt;
    const asks = unseen.find(CorvaneJobWords.hasQuestion);
    const first = asks ?? unseen.find(isElsewhere) ?? unseen[0];
    if (!first) {
      strip.remove();
      return;
    }
    const { project, title } = first;
    there = isElsewhere(first) ? project!.map! : "";
    go.textContent = there ? "Go There" : "Jobs…";
    const name = project?.map ? store.projName(project.map) : title ? `"${title}"` : "a job";
    const others = unseen.length > 1 ? ` (and ${unseen.length - 1} more)` : "";
    words.textContent = isLive
      ? `A second job began with your message. Stop one of the two, or both cost.`
      : `${asks ? "Merro needs you on" : "Merro is working on"} ${name}${others}.`;
    words.title = words.textContent; // a low window cuts it
    chat.strips.append(strip);
  }

  function settle(reply: ReplyMessage, job: Started): void {
    const { store, log, follower } = later();
    if (job === "wait") return;
    const stopping = reply.toJob === "stopped";
    delete reply.toJob;
    delete reply.jobsBefore;
    if (typeof job === "object") {
      delete reply.error;
      reply.job = { id: job.id, status: "queued", n: job.after, turns: 0, map: store.chatAt, stopping };
    } else if (stopping && job === "never came") {
      delete reply.error;
      reply.stopped = true;
    } else if (job === "never came") {
      Object.assign(reply, { error: NEVER_CAME, unsent: true });
      if (store.messages.at(-1) === reply) putBack(reply, later());
    } else reply.error = new Unheard().message;
    store.saveChat();
    log.renderChat();
    void follower.resumeJob(reply);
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

  return { noteOtherJobs, beforeStart, nameTwins, owesStop, projectJob };
}

const YES_OR_NO = [() => true, () => false] as const;
