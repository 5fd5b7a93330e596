/** What the server answers about its workers. Times are epoch seconds. */
export interface Workers {
  generated_at?: number;
  /** The workers' machinery is on this server. */
  installed?: boolean;
  /** False: the agent's data folder isn't connected to this server. */
  configured?: boolean;
  /** The workers couldn't be read. */
  error?: unknown;
  /** What the agent itself works on. */
  merro?: { step?: { text?: string; kind?: string }; title?: string; since?: number }[];
  helpers?: Worker[];
  /** "direct": the agent works each job alone. */
  plan?: { mode?: string };
  available?: number;
  registered?: number;
  /** Hands the work out; `age_s`: since when it last did. */
  dispatcher?: { alive?: boolean; age_s?: number };
  queued?: number;
  /** The first of those waiting, in the order they will be taken. */
  queue?: QueuedTask[];
  counts?: Partial<Record<"working" | "done" | "ruled_out" | "held" | "failed", number>>;
  projects?: { key: string; title?: string }[];
  jobs?: WorkedJob[];
}

export interface Worker {
  /** "main" is the agent's own thread. */
  id: string;
  name?: string;
  state?: string;
  doing?: Task & { attempts?: number; lease_left_s?: number };
  fetched?: number;
  read?: number;
  filed?: number;
  /** The kinds of what it finished, oldest first; "pause" and "lost" among them. */
  trail?: string[];
}

export interface Task {
  kind: string;
  book_page?: string;
  job_title?: string;
}

export interface QueuedTask extends Task {
  /** "resume", "retry", or a newer server's own. */
  mark?: string;
  wait_s?: number;
}

export interface WorkedJob {
  job_id: string;
  title?: string;
  /** A newer run of the same parcel took its place. */
  earlier_run?: boolean;
  started?: number;
}
