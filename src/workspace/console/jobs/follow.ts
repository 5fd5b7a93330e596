import { CorvaneJobWords, MerroChat } from "../../../agent";
import type { AutoJob, ChatChunk, JobAway, JobRecord, ReplyMessage } from "../../../agent/types";
import { isRecord, listOf, messageOf } from "../../../base";
import type { ApiError } from "../../../store";
import { endReply } from "../chat/replies";
import type { Later } from "../context";
import type { ConsoleHost, LiveReply } from "../types";
import { openJob } from "./current-job";
import { type HeardStop, hearStop } from "./hear-stop";
import type { JobFollower } from "./parts";
import { takeRecord } from "./record";
import { createStopping, isDown } from "./stop";

const AFTER_NEWS_MS = 800;
const AFTER_NOTHING_MS = 2000;
/** The job goes on, or sleeps with its server. */
const WHILE_AWAY_MS = 10_000;
const CLOSED_BY_THEN_MS = 1000;
const MOST_MISSES = 30;

const GONE = "This Corvane server no longer has this job.";
const LOST = "Corvane lost touch with this job. Merro › Jobs shows how it's going.";

interface JobEvent {
  n: number;
  e: ChatChunk;
}

/** A job's events fill its reply, look by look. */
export function createFollower(host: ConsoleHost, later: Later): JobFollower {
  const { storage, map, toast } = host;
  const stopJob = createStopping(host, later);

  async function followJob(reply: ReplyMessage, live: LiveReply): Promise<AutoJob> {
    const job = reply.job!;
    if (job.away === "old") letFollow(job); // this copy was reloaded since
    delete job.left;
    const heard = hearStop(live, () => stop(job), sayNotStopped);
    let misses = 0;

    while (CorvaneJobWords.OPEN.has(job.status) && !leaves(job, heard)) {
      let wait = AFTER_NOTHING_MS;
      try {
        const { isTaken } = heard;
        const answer = await lookAt(job);
        misses = 0;
        if (heard.isLeft) continue; // the chat was emptied meanwhile
        if (take(reply, answer)) wait = AFTER_NEWS_MS;
        if (isTaken) heard.goesOn();
      } catch (error) {
        const { signedOut, offline, update, status } = error as ApiError;
        if (signedOut || offline) {
          wait = WHILE_AWAY_MS;
          setAway(job, awayAs(error as ApiError));
        } else if (update) {
          Object.assign(job, { away: "old", awayText: messageOf(error), left: true });
          break;
        } else if (status === 404) fail(job, GONE);
        else if (++misses > MOST_MISSES) fail(job, LOST);
      }
      if (CorvaneJobWords.OPEN.has(job.status)) await heard.wait(wait);
      else delete job.stopping;
    }
    return job;
  }

  /** A page that is closed before anybody took the stop sends it again when it is next opened. */
  async function stop(job: AutoJob) {
    const { store } = later();
    const note = (stopping?: true) => {
      job.stopping = stopping;
      store.saveChat(true);
    };
    note(true);
    try {
      const answer = await stopJob(job.id);
      note();
      return answer;
    } catch (error) {
      setTimeout(note, CLOSED_BY_THEN_MS); // a page that is being closed hears of a failure too
      throw error;
    }
  }

  async function lookAt({ id, n }: AutoJob): Promise<Record<string, unknown>> {
    const answer: unknown = await storage.apiJSON(`job?id=${encodeURIComponent(id)}&after=${n}`);
    const isThisJob = isRecord(answer) && !!answer.status && String(answer.id ?? id) === id;
    if (!isThisJob) throw new Error("The server didn't say how the job is.");
    return answer;
  }

  /** True when the look brought events. */
  function take(reply: ReplyMessage, answer: Record<string, unknown>): boolean {
    const job = reply.job!;
    const { actions, notices, down, log, store } = later();
    const before = { ...job };
    letFollow(job);
    const events = (listOf(answer.events).filter(isRecord) as unknown as JobEvent[]).sort(
      (one, other) => one.n - other.n,
    );
    for (const { n, e } of events) {
      if (!(n > job.n)) continue; // it came before
      try {
        MerroChat.applyChunk(reply, e);
      } catch {
        // The job's status says what came of it.
      }
      job.n = n;
    }
    actions.openEarly(reply);
    takeRecord(job, answer);
    if (isRecord(answer.usage)) reply.usage = answer.usage;
    if (job.question && job.question !== before.question) notices.tell("waiting", job.question);
    if (job.turns !== before.turns) job.answered = false;
    const chatsProject = store.chatAt || map.path;
    if (!chatsProject || !job.map || job.map === chatsProject) {
      down.showDown({ ...answer, id: job.id } as JobRecord);
    }
    log.queueLive();
    if (job.status !== before.status) store.saveChat(); // a reload picks the job up again
    return job.n > before.n;
  }

  function setAway(job: AutoJob, away: JobAway): void {
    if (job.away === away || isStopKept(job)) return;
    job.away = away;
    later().log.queueLive();
  }

  function sayNotStopped(error: unknown): void {
    const { stopUnreached, message } = error as Error & { stopUnreached?: boolean };
    const words = stopUnreached ? message : `Couldn't stop it: ${message || "Corvane couldn't reach its server."}`;
    toast(words, true, 8000);
  }

  /** Nothing here waits before the reply is live again. */
  async function resumeJob(reply = openJob(later().store.messages)): Promise<void> {
    const { asking, progress, log } = later();
    if (asking.live || !reply?.job || !CorvaneJobWords.OPEN.has(reply.job.status)) return;
    const live: LiveReply = { msg: reply, ctrl: new AbortController() };
    asking.live = live;
    if (reply.job.stopping) live.ctrl.abort();
    reply.streaming = true;
    goesOn(reply);
    progress.progBegin(reply);
    asking.showSend();
    log.renderNews();
    const job = await followJob(reply, live);
    if (job.status === "stopped") reply.stopped = true;
    end(reply);
  }

  function end(reply: ReplyMessage): void {
    const { asking, marks, actions, jobLine, store, log, following, progress } = later();
    endReply(reply);
    if (asking.live?.msg === reply) {
      asking.live = null;
      asking.showSend();
    }
    marks.showWorking();
    void progress.progEnd(reply);
    const isLeft = !!reply.job?.left;
    if (!reply.stopped && !isLeft) actions.runMerroActions(reply);
    if (!isLeft) jobLine.jobNotice(reply);
    store.saveChat();
    log.renderNews();
    following.followProjectChat("end");
  }

  function carriedOn(id: string): void {
    const { asking, jobLine, store } = later();
    const reply = jobLine.lastJob();
    if (asking.live || reply?.job?.id !== id) return;
    reply.job.status = "queued"; // the first look says how it is
    store.saveChat();
    void resumeJob(reply);
  }

  return { followJob, resumeJob, carriedOn, stopJob };
}

/** It may have ended before. That says nothing of how it ends now, and what it asked for then has been done. */
function goesOn(reply: ReplyMessage): void {
  delete reply.stopped;
  delete reply.error;
  if (!reply.actionsRun) return;
  reply.actionsDone = MerroChat.actions(reply.content).length;
  delete reply.actionsRun;
}

/** Whether the page lets go of a job that is still open, and why. */
function leaves(job: AutoJob, { isLeft, held }: HeardStop): boolean {
  if (held) job.away = held === "down" ? "stopheld_down" : "stopheld";
  if (isLeft || held) job.left = true;
  return isLeft || held !== null;
}

function letFollow(job: AutoJob): void {
  delete job.away;
  delete job.awayText;
}

function fail(job: AutoJob, reason: string): void {
  letFollow(job);
  Object.assign(job, { status: "failed", reason });
}

/** A stop that is kept stays the newest word on a job until its server answers. */
const isStopKept = ({ away }: AutoJob): boolean => away === "stopheld" || away === "stopheld_down";

function awayAs(error: ApiError): JobAway {
  if (error.signedOut) return "signedout";
  if (error.merroCode === "asleep") return "asleep";
  return isDown(error) ? "down" : "offline";
}
