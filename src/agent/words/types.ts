export type JobStatus = "queued" | "working" | "waiting" | "done" | "stopped" | "failed";

/** Why the page can't follow a job just now. */
export type JobAway = "signedout" | "asleep" | "down" | "offline" | "old" | "stopheld" | "stopheld_down";

/** Words in `say` that give a time relative to now, and the epoch seconds they stand for. */
export interface SaidTime {
  words: string;
  at: number;
}

/** How much longer the owner may let the agent work, asked at this turn. */
export interface Checkpoint {
  at?: number;
  choices?: { choice: string; label: string }[];
}

/** An answer that the agent took from the owner's words. */
export interface TakenAnswer {
  key: string;
  quote: string;
  q?: string;
}

/** The page's own copy of an Auto job, kept with the reply that follows it. Times are epoch seconds. */
export interface AutoJob {
  id: string;
  status: JobStatus;
  /** The job's last event that the page has applied. */
  n: number;
  /** How many turns the agent has worked on it. */
  turns: number;
  /** The project's map, or empty. */
  map?: string;
  reason?: string;
  summary?: string;
  /** The owner's plain status, and the same without times relative to now. */
  say?: string;
  sayLater?: string;
  sayAt?: SaidTime | null;
  /** The agent's question while the job goes on. */
  question?: string;
  /** Those that a stop or a pause names. */
  questions?: string[];
  autoOff?: boolean;
  atLimit?: boolean;
  /** Set while the research service refuses; as the server sends it. */
  held?: unknown;
  briefLine?: string;
  updated?: number;
  /** Empty for the owner's own stop; "circuit" when a breaker stopped it. */
  stopKind?: string;
  /** "progress", "target" or "checkpoint" while it waits. */
  pause?: string;
  unfinished?: boolean;
  /** How many times the job's words have changed. */
  saidN?: number;
  /** False: an answer alone doesn't carry the job on. */
  answerGoesOn?: boolean;
  checkpoint?: Checkpoint | null;
  /** The answers offered to the question about the parcel. */
  choices?: string[];
  helperFilings?: string[];
  taken?: TakenAnswer[];
  /** Until when the helpers' work is kept for Continue. */
  keptUntil?: number;
  /** What carrying on left alone, in the owner's words. */
  leftAlone?: string;

  // The page's own.
  /** The owner's answer was sent, and the job has taken no turn since. */
  answered?: boolean;
  away?: JobAway;
  /** With `away` "old": the server's refusal. */
  awayText?: string;
  /** The chat let go of the job while it runs. */
  left?: boolean;
}

/** The same job as the agent's server sends it. */
export interface JobRecord {
  id: string;
  status: JobStatus;
  title?: string;
  n?: number;
  turns?: number;
  project?: { map?: string; chain?: string } | null;
  reason?: string;
  summary?: string;
  say?: string;
  say_later?: string;
  say_at?: SaidTime | null;
  question?: string;
  questions?: string[];
  auto_off?: boolean;
  at_limit?: boolean;
  held?: unknown;
  brief_line?: string;
  updated?: number;
  stop_kind?: string;
  pause?: string;
  unfinished?: boolean;
  said_n?: number;
  answer_goes_on?: boolean;
  checkpoint?: Checkpoint | null;
  choices?: string[];
  helper_filings?: { said?: string }[];
  taken?: TakenAnswer[];
  kept_until?: number;
  left_alone?: string;
  /** How many times the owner carried the job past its limit. */
  presses?: number;
  sources_down?: DownSource[];
}

/** A source that a job can't reach. */
export interface DownSource {
  id: string;
  name: string;
  url?: string;
  /** What the agent needs it for. */
  for?: string;
  /** Epoch seconds. */
  since?: number;
  /** The firm's allowed websites turn it away. */
  blocked?: boolean;
}

/** Either of the two: the words of a job are the same, whoever kept it. */
export type AnyJob = Partial<AutoJob> & Partial<JobRecord>;

/** Words a clock time of epoch seconds; the device's own way without it. */
export type Clock = (seconds: number) => string;

/** Every state of an Auto job in the owner's words. */
export interface JobWords {
  OPEN: ReadonlySet<string>;
  NOT_MINE: string;
  word(job: AnyJob): string;
  say(job: AnyJob, clock?: Clock): string;
  text(job: AnyJob, clock?: Clock): string;
  line(job: AnyJob, clock?: Clock): { label: string; text: string };
  /** A question, labelled as the agent's. */
  asks(question: unknown): string;
  hasQuestion(job: AnyJob): boolean;
  answerGoesOn(job: AnyJob): boolean;
  canContinue(job: AnyJob): boolean;
  checkpoint(job: AnyJob): { choice: string; label: string }[];
  checkpointAt(job: AnyJob): number | undefined;
  notice(job: AnyJob, clock?: Clock): { title: string; body: string } | null;
  hubLine(job: AnyJob): string;
  lineId(job: AnyJob): string;
  cut(text: string, length: number): string;
  sentences(text: string): string[];
  taken(job: AnyJob): { key: string; text: string }[];
  stoppedForContinue(job: AnyJob): boolean;
  autoOnStopped(job: AnyJob, title?: string): string;
  merroLine(job: AnyJob): string;
  keptUntil(job: AnyJob, format?: (date: Date) => string): string;
}

/** The agent's words without the names of its tools, commands and files. */
export interface PlainWords {
  plain(text: string): string;
  /** `leaks` lists what was taken out, in order. */
  plainly(text: string): { text: string; leaks: string[] };
}
