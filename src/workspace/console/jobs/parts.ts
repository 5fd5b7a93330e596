import type { AnyJob, AutoJob, DownSource, JobRecord, ReplyMessage } from "../../../agent/types";
import type { Carried, JobPress } from "../chat/parts";
import type { LiveReply, UserMessage } from "../types";
import type { StopAnswer } from "./stop";

/** What Auto jobs give the rest of the console. */
export interface JobParts {
  readonly jobs: Jobs;
  readonly jobLine: JobLine;
  readonly auto: AutoSwitch;
  readonly jobDialogs: JobDialogs;
  readonly down: SourcesDown;
  readonly follower: JobFollower;
}

export interface SentMessage {
  role: "user" | "assistant";
  content: string;
}

/** The job that an ask started or carried on, or that it is a plain chat turn after all. */
export type StartedJob =
  { chat: true } | (Pick<AutoJob, "id" | "n" | "turns" | "map" | "leftAlone"> & { chat?: undefined });

export interface PostOptions {
  /** Offers a new job beside carrying on. */
  allowNew?: boolean;
  message?: Carried;
  signal?: AbortSignal;
}

/** start.ts: an ask becomes a job, or carries the chat's own on. */
export interface Jobs {
  /** Jobs can run here. */
  canAuto(): boolean;
  /** Throws an error with `cancelled` set when the owner cancels the question whether to carry on. */
  startJob(
    message: UserMessage,
    history: readonly SentMessage[],
    project: { map?: string; chain?: string },
    previous: ReplyMessage | null,
    way?: { press?: JobPress; choice?: string; signal?: AbortSignal },
  ): Promise<StartedJob>;
  /**
   * One POST to a job route, with that question where the server wants it; null when the owner cancelled. `message` is
   * what the owner sent, where the chat has it.
   */
  // biome-ignore lint/suspicious/noExplicitAny: each caller knows what its route answers
  jobPost(path: string, json: unknown, options?: PostOptions): Promise<any>;
}

/** line.ts: the line under a job's reply. */
export interface JobLine {
  jobLine(job: AutoJob): HTMLElement;
  jobText(job: AnyJob): string;
  jobWord(job: AnyJob): string;
  /** The reply that holds the chat's current job. */
  lastJob(): ReplyMessage | null;
  jobNotice(reply: ReplyMessage): void;
  answerJob(job: AutoJob, text: string, files: readonly File[]): Promise<void>;
  /** What the owner wrote to a job in its dialog, and to which question: where the chat has the job, it keeps both. */
  noteAnswer(job: JobRecord, text: string, question?: string): void;
  /** An answer is on its way to a job. */
  isAnswering(): boolean;
  /** Stops the followed job, and says so where nobody takes the stop. */
  stopJob(job: AutoJob): void;
  /** Finds what became of answers whose page was closed: their words stand in the box again where they never came. */
  findAnswers(): void;
}

/** auto.ts: whether the next message is a job. */
export interface AutoSwitch {
  /** As the switch shows it: the Auto of the chat's own job while that goes on or waits. */
  readonly autoOn: boolean;
  /** The firm's setting for new jobs; null where there is none. */
  readonly autoNew: boolean | null;
  showAuto(): void;
  setAuto(on: boolean): void;
  /** The conversation starts over: so does the switch. */
  startOver(): void;
  readAutoNew(): Promise<boolean | null>;
  changeAutoNew(on: boolean): Promise<void>;
}

/** dialogs.ts */
export interface JobDialogs {
  jobsDialog(): void;
  newJobsDialog(): void;
  /** Asks for the answer to the job's question. */
  answer(job: JobRecord): void;
  /** Starts the jobs from addresses that another page had begun to start as it was closed. */
  startLeft(): Promise<void>;
}

/** sources-down.ts: sources that a job can't reach. */
export interface SourcesDown {
  noteDown(jobs: readonly JobRecord[]): void;
  showDown(job: JobRecord | null): void;
  retrySource(job: string, source: Pick<DownSource, "id" | "name">): Promise<boolean>;
}

/** follow.ts: a job's events fill its reply. */
export interface JobFollower {
  /** Until the job is no longer open, or the page lets go of it. Never throws. */
  followJob(reply: ReplyMessage, live: LiveReply): Promise<AutoJob>;
  /** Follows the chat's open job again, or this reply's. */
  resumeJob(reply?: ReplyMessage | null): Promise<void>;
  /** A job was carried on by another way than the chat's: the chat that it belongs to follows it. */
  carriedOn(id: string): void;
  /** Whoever runs the job has taken its stop, or keeps it. */
  stopTaken(id: string, answer: StopAnswer): void;
}
