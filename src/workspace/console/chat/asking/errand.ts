/**
 * What can become of a message to the agent. Its run costs money, and every answer can get lost: so one record goes with
 * the message from the press on until its end is known, and only `next` changes it.
 */
export interface Errand {
  /** The message's id. The server knows by it what the message began. */
  id: string;
  /** The project that it is about, whichever is open by now; empty for none. */
  map: string;
  to: Destination;
  /** The Auto switch as the owner left it, and as the request took it along. */
  auto: boolean;
  sentAuto?: boolean;
  /** Of a job that is about no project: it has the message's first words. */
  title?: string;
  /** The server's jobs as they stood before the request left, where it could list them. */
  before?: JobsBefore;
  /** When the request last left, and when its line was lost. Without the latter, its answer may still come. */
  left?: number;
  lost?: number;
  /** The owner wants it stopped, and the server hasn't taken that yet. */
  stop?: true;
  fate: Fate;
}

/** A plain chat turn, a new job, or the job that the message answers or carries on. */
export type Destination = "turn" | "new job" | { job: string };

export type Run = { turn: string; job?: undefined } | { job: string; turn?: undefined };

export type JobsBefore = readonly { id: string; status?: string; turns?: number }[];

/** Jobs that nobody here began, or that went on by themselves. */
export type NewJobs = readonly { id: string; title?: string }[];

export type Fate =
  /** Nothing of it is out: its files go up, or the owner is asked something first. */
  | { is: "here" }
  | { is: "on its way" }
  | { is: "begun"; run: Run }
  /** In the server's own words. */
  | { is: "refused"; words: string }
  /** Nothing runs, and it can be sent again. `isGuess`: as far as the list of jobs tells. */
  | { is: "never came"; isGuess?: true }
  /** Something may run. */
  | { is: "not known" };

export type Happening =
  /** What the server's jobs are, before anything is sent. */
  | { it: "jobs listed"; jobs: JobsBefore }
  | { it: "left"; at: number; to: Destination; auto: boolean }
  /** The server's answer, or its word when asked by the message's id. */
  | { it: "began"; run: Run }
  /** The server wants the owner's leave first, or the words are no answer to the job. */
  | { it: "began nothing" }
  | { it: "was refused"; words: string }
  /** The device was offline, or the agent's server known to be away. */
  | { it: "never left" }
  | { it: "lost its line"; at: number }
  /** Asked by the message's id, the server has none such. */
  | { it: "isn't there"; at: number; newJobs?: NewJobs }
  /** The server knows no messages by their ids: its list of jobs is all there is to go by. */
  | { it: "can't be known"; at: number; newJobs?: NewJobs }
  /** No answer, or one that tells nothing of the message. */
  | { it: "server away" }
  | { it: "stop"; at: number }
  | { it: "clear"; at: number }
  | { it: "stop taken" }
  /** The owner has told the same job something since: it is to go on. */
  | { it: "carried on" }
  | { it: "auto moved"; on: boolean }
  | { it: "page closed"; at: number }
  /** The owner sends the same words again, under the same id: what may have come all the same isn't begun twice. */
  | { it: "sent again"; auto: boolean };

/** A request that is out for so long without a word counts as lost, though its line is still there. */
const STILL_FOR_MS = 60_000;
/**
 * How long after its line was lost a request may still come. Before a job begins, the server reads the message. The owner
 * isn't kept waiting for longer, and it is looked out for until a busy server would have begun it, too.
 */
const COMES_WITHIN_MS = { turn: 10_000, job: 60_000 };
const BEGINS_WITHIN_MS = 10 * 60_000;
/** For so long a server knows its messages' ids. Asked later, it may have forgotten one that came. */
const KNOWN_FOR_MS = 7 * 24 * 60 * 60 * 1000;

export function next(errand: Errand, happening: Happening): Errand {
  const { fate } = errand;
  const isHere = fate.is === "here";
  const isOut = fate.is === "on its way";
  const hasBegun = fate.is === "begun";
  const become = (fate: Fate): Errand => ({ ...errand, fate });

  switch (happening.it) {
    case "jobs listed":
      return isHere ? { ...errand, before: happening.jobs } : errand;
    case "left": {
      if (hasBegun) return errand;
      const { at, to, auto } = happening;
      return { ...errand, to, sentAuto: auto, left: at, lost: undefined, fate: { is: "on its way" } };
    }
    case "began": // also after all hope was given up: it is the truth
      return hasBegun ? errand : become({ is: "begun", run: happening.run });
    case "began nothing":
      return isOut ? become({ is: "here" }) : errand;
    case "was refused":
      return isHere || isOut ? become({ is: "refused", words: happening.words }) : errand;
    case "never left":
      return isHere || isOut ? become({ is: "never came" }) : errand;
    case "lost its line":
      return isOut ? { ...errand, lost: errand.lost ?? happening.at } : errand;
    case "isn't there": {
      const { at, newJobs = [] } = happening;
      if (!isOut || mayStillCome(errand, at)) return errand;
      const lost = lostAt(errand, at)!;
      if (errand.stop && isWithin(BEGINS_WITHIN_MS, lost, at)) return errand; // nobody is kept waiting
      // A server that has just been started again may have forgotten the id, and not the job.
      const mayBeForgotten = newJobs.length > 0 || at - lost > KNOWN_FOR_MS;
      return { ...errand, lost, fate: { is: mayBeForgotten ? "not known" : "never came" } };
    }
    case "can't be known":
      return guessed(errand, happening);
    case "stop": // nobody waits for its answer any more
      if (mayBeginLate(errand, happening.at)) return { ...become({ is: "on its way" }), stop: true };
      if (isSettled(errand) && !hasBegun) return errand;
      return { ...next(errand, { it: "lost its line", at: happening.at }), stop: true };
    case "clear": // a job goes on by itself, and the list of jobs has it
      return hasBegun && fate.run.job ? errand : next(errand, { it: "stop", at: happening.at });
    case "stop taken":
    case "carried on":
      return { ...errand, stop: undefined };
    case "auto moved":
      return isHere || isOut ? { ...errand, auto: happening.on } : errand;
    case "page closed":
      return isHere ? become({ is: "never came" }) : next(errand, { it: "lost its line", at: happening.at });
    case "sent again":
      return isOut || hasBegun ? errand : { ...errand, auto: happening.auto, fate: { is: "here" } };
    case "server away":
      return errand;
  }
}

/** A plain turn leaves no trace in the list of jobs. */
function guessed(errand: Errand, { at, newJobs = [] }: { at: number; newJobs?: NewJobs }): Errand {
  const { fate, to, lost, before } = errand;
  if (fate.is === "begun" || fate.is === "refused" || lost === undefined) return errand;
  const job = before && ownAmong(newJobs, errand);
  if (job) return { ...errand, fate: { is: "begun", run: { job } } };
  if (fate.is !== "on its way") return errand;
  const isLate = !mayStillCome(errand, at);
  if (to === "turn" && errand.stop && !isLate) return errand; // its line is heard out for a moment, and may tell the turn
  if (to === "turn" || !before) return { ...errand, fate: { is: "not known" } };
  if (!isLate) return errand;
  return { ...errand, fate: newJobs.length ? { is: "not known" } : { is: "never came", isGuess: true } };
}

/** The only one that the message can have begun, or carried on. Others are a colleague's: theirs isn't to be stopped. */
function ownAmong(jobs: NewJobs, { to, title }: Errand): string | undefined {
  if (to === "turn") return undefined;
  const isOwn = (job: NewJobs[number]) => (to === "new job" ? !title || job.title === title : job.id === to.job);
  const [own, another] = jobs.filter(isOwn);
  return another ? undefined : own?.id;
}

const lostAt = ({ lost, left = 0 }: Errand, at: number): number | undefined =>
  lost ?? (isWithin(STILL_FOR_MS, left, at) ? undefined : left + STILL_FOR_MS);

export function mayStillCome(errand: Errand, at: number): boolean {
  const lost = lostAt(errand, at);
  return lost === undefined || isWithin(COMES_WITHIN_MS[errand.to === "turn" ? "turn" : "job"], lost, at);
}

/** Its owner was told that it hadn't come, and a server that was busy may begin it yet. */
export const mayBeginLate = ({ fate, lost }: Errand, at: number): boolean =>
  fate.is === "never came" && !fate.isGuess && lost !== undefined && isWithin(BEGINS_WITHIN_MS, lost, at);

/** A clock that was set back meanwhile holds nothing up. */
const isWithin = (ms: number, since: number, at: number): boolean => Math.abs(at - since) < ms;

/** What became of it is known, as far as it ever will be. */
export const isSettled = ({ fate }: Errand): boolean => fate.is !== "here" && fate.is !== "on its way";

/** Its line was lost, and nobody knows yet whether it came. */
export const isInDoubt = ({ fate, lost }: Errand): boolean => fate.is === "on its way" && lost !== undefined;

/** Nothing runs for it, so it can be sent again, or taken back. */
export const isUnsent = ({ fate }: Errand): boolean => fate.is === "here" || fate.is === "never came";

/** Its files are still going up, or something else holds it here: no server has heard of it. */
export const hasNotLeft = ({ fate, left }: Errand): boolean => fate.is === "here" && left === undefined;

/** It was wanted stopped, and something runs for it, or may yet. */
export const owesStop = ({ stop, fate }: Errand): boolean =>
  !!stop && (fate.is === "on its way" || fate.is === "begun");
