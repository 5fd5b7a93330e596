/** Which chat is shown when another map is open, or a reply ends. */

export interface Situation {
  /** The open map, and the one that the chat is about; empty for none. */
  nowOpen: string;
  chatAt: string;
  /** The open project whose chat waits for the owner to ask for it. */
  held: string;
  why: "show" | "end" | undefined;
  /** The map was opened from a reply, a moment ago. */
  carry: boolean;
  /** The owner went to a job there: no conversation goes along. */
  apart: boolean;
  /** A reply streams. */
  busy: boolean;
  /** The reply under way is a job on the open project. */
  jobsOwn: boolean;
  /** No chat has followed a project in this browser yet. */
  first: boolean;
  /** The chat shown has messages; the open project's own chat has. */
  hasWords: boolean;
  theirsHasWords: boolean;
  /** The owner wrote a moment ago. */
  recent: boolean;
}

/**
 * - same: the project was open before, or was read again
 * - waits: its chat waits on until the owner asks for it
 * - goes along: the conversation becomes the open project's
 * - stays: with the agent's work, and a note says so
 * - gives way: to the open project's own chat
 */
export type Outcome = "same" | "waits" | "goes along" | "stays" | "gives way";

export function whichChat(now: Situation): Outcome {
  const { nowOpen, chatAt, held, why, busy } = now;
  if (nowOpen === chatAt) return "same";
  if (held && nowOpen === held && !why) return "waits";
  if (nowOpen && now.hasWords && (now.jobsOwn || (!now.theirsHasWords && !now.apart && isTheirs(now))))
    return "goes along";
  return busy || why === "end" ? "stays" : "gives way";
}

/** A conversation goes with the project it led to. */
function isTheirs({ carry, chatAt, first, busy, recent }: Situation): boolean {
  return carry || ((!chatAt || first) && (busy || first || recent));
}
