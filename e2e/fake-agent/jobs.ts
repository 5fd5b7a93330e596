import { CorvaneJobWords } from "../../src/agent/replies";
import type { ChatChunk, JobRecord } from "../../src/agent/types";
import { type Beat, now } from "./beats";
import type { ChatLog } from "./chat-log";
import { pause } from "./turns";

interface Job {
  record: JobRecord;
  events: { n: number; e: ChatChunk }[];
  /** What the owner sent it, oldest first. */
  told: string[];
  /** Raised by each play and by Stop: an older play ends there. */
  run: number;
}

export interface NewJob {
  title?: string;
  address?: string;
  project?: { map?: string; chain?: string };
  message?: string;
  auto?: boolean;
  from_job?: string;
}

/** The Auto jobs. Each start, and each time one is carried on, plays the next of `plays`. */
export class Jobs {
  readonly all = new Map<string, Job>();
  readonly plays: Beat[][] = [];
  /** The firm's "Start new jobs with Auto on". */
  autoNew = false;

  constructor(
    private readonly log: ChatLog,
    private readonly usual: (job: JobRecord) => Beat[],
  ) {}

  start({ title = "New job", project = {}, message = "", auto = this.autoNew, from_job }: NewJob) {
    const from = from_job ? this.all.get(from_job)?.record : undefined;
    const id = `j${this.all.size + 1}`;
    const record: JobRecord = {
      id,
      title: from?.title ?? title,
      status: "queued",
      turns: 0,
      project: from?.project ?? project,
      auto_off: !auto,
      updated: now(),
    };
    const job: Job = { record, events: [], told: [message], run: 0 };
    this.all.set(id, job);
    const answer = started(job); // the page asks for every event after this one
    void this.play(job);
    return answer;
  }

  /** Newest first. */
  list(): JobRecord[] {
    return [...this.all.values()].map(({ record }) => record).reverse();
  }

  look(id: string, after: number) {
    const job = this.all.get(id);
    return job && { ...job.record, n: job.events.length, events: job.events.filter(({ n }) => n > after) };
  }

  /** The owner's answer, Continue or a choice. An open job takes it with its next step. */
  carryOn(id: string, message = "") {
    const job = this.all.get(id);
    if (!job) return null;
    job.told.push(message);
    change(job, { question: "" });
    const answer = started(job);
    if (!isOpen(job)) {
      change(job, { ...CARRIED_ON, status: "queued" });
      void this.play(job);
    }
    return answer;
  }

  stop(id: string) {
    const job = this.all.get(id);
    if (!job) return null;
    job.run++;
    if (isOpen(job)) this.end(job, { status: "stopped", stop_kind: "", say: "Stopped by you." });
    return {};
  }

  private async play(job: Job): Promise<void> {
    const mine = ++job.run;
    for (const beat of this.plays.shift() ?? this.usual(job.record)) {
      if (typeof beat === "number") await pause(beat);
      else if (beat instanceof Promise) await beat;
      if (mine !== job.run) return;
      if (typeof beat === "number" || beat instanceof Promise) continue;
      if ("job" in beat) this.end(job, beat.job);
      else tell(job, beat);
    }
  }

  /** The job's line in its project's chat is the server's own to write. */
  private end(job: Job, to: Partial<JobRecord>): void {
    const { turns } = job.record;
    change(job, to);
    if (job.record.turns !== turns) {
      tell(job, { corvane_job: { status: "working", turn: job.record.turns, at: now() } });
    }
    const { record } = job;
    const text = isOpen(job) ? "" : CorvaneJobWords.hubLine(record);
    if (text) this.log.add(record.project?.map ?? "", { id: CorvaneJobWords.lineId(record), role: "merro", text });
  }
}

const CARRIED_ON: Partial<JobRecord> = { pause: "", checkpoint: null, choices: [], questions: [], reason: "", say: "" };

const isOpen = ({ record }: Job): boolean => record.status === "queued" || record.status === "working";
const started = ({ record, events }: Job) => ({ id: record.id, n: events.length, turns: record.turns });

function change(job: Job, to: Partial<JobRecord>): void {
  Object.assign(job.record, to, { updated: now() });
}

function tell(job: Job, chunk: ChatChunk): void {
  job.events.push({ n: job.events.length + 1, e: chunk });
}
