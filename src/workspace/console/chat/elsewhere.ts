import { CorvaneJobWords } from "../../../agent";
import type { AutoJob, JobRecord, ReplyMessage } from "../../../agent/types";
import { h, isRecord, listOf, recordOf } from "../../../base";
import type { Later } from "../context";
import type { ConsoleHost } from "../types";
import { lostStart, startedAfterAll } from "./lost-start";
import type { ProjectFollowing } from "./parts";
import { isReply } from "./replies";
import { CUT_OFF } from "./turn";

const TICK_MS = 5000;
const LOOK_AFTER_MS = 15_000;

type Host = Pick<ConsoleHost, "map" | "storage" | "chat">;

/** The server's jobs: those in other projects are named above the chat. `leave` runs before one of those is opened. */
export function createElsewhere(
  { map, storage, chat }: Host,
  later: Later,
  leave: () => void,
): Pick<ProjectFollowing, "noteOtherJobs" | "projectJob"> {
  let jobs: readonly JobRecord[] = [];
  let lookedAt = 0;
  let there = "";

  const words = h("span");
  const go = h("button", { type: "button", class: "btn small", text: "Go There" });
  const strip = h("div", { class: "chat-strip" }, words, go);
  go.addEventListener("click", () => {
    leave();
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
    let answer: unknown;
    try {
      answer = await storage.apiJSON("jobs");
    } catch {
      return; // the strip stays as it was
    }
    jobs = listOf(recordOf(answer).jobs).filter(isRecord) as unknown as JobRecord[];
    down.noteDown(jobs);
    showStrip();
    if (lost && !asking.live && store.messages.includes(lost)) settle(lost);
    else catchUp();
  }

  /** The chat's job was carried on from another window or device, or by the server itself: it isn't as the chat says. */
  function catchUp(): void {
    const { jobLine, follower } = later();
    const job = jobLine.lastJob()?.job;
    if (!job || CorvaneJobWords.OPEN.has(job.status)) return;
    const listed = jobs.find(({ id }) => id === job.id);
    if (!listed || (listed.updated ?? 0) <= (job.updated ?? 0)) return;
    if (listed.status !== job.status || (listed.turns ?? 0) > job.turns) follower.carriedOn(job.id);
  }

  /** The newest is named, before it one that asks its owner something. */
  function showStrip(): void {
    const { store, asking } = later();
    const away = jobs.filter(
      ({ status, project }) => CorvaneJobWords.OPEN.has(status) && project?.map && project.map !== store.chatAt,
    );
    const asks = away.find(CorvaneJobWords.hasQuestion);
    const first = asks ?? away[0];
    if (!first || asking.live?.msg.streaming) {
      strip.remove();
      return;
    }
    there = first.project!.map!;
    const others = away.length > 1 ? ` (and ${away.length - 1} more)` : "";
    words.textContent = `${asks ? "Merro needs you on" : "Merro is working on"} ${store.projName(there)}${others}.`;
    chat.strips.append(strip);
  }

  function settle(reply: ReplyMessage): void {
    const { store, log, follower } = later();
    const job = startedAfterAll(reply, store.messages, { jobs, map: store.chatAt, now: Date.now() });
    if (job === "wait") return;
    delete reply.toJob;
    if (job) {
      delete reply.error;
      reply.job = { id: job.id, status: "queued", n: job.after, turns: 0, map: store.chatAt };
    } else reply.error ||= CUT_OFF;
    store.saveChat();
    log.renderChat();
    if (job) void follower.resumeJob();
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

  return { noteOtherJobs, projectJob };
}
