import type { AgentStatus } from "../../../base/types";

/** Why the agent doesn't answer. */
export interface Cause {
  /** For the chat's header. */
  tag: string;
  /** The button beside it. */
  act?: string;
  hint: string;
}

const CAUSES = {
  offline: {
    tag: "This device is offline",
    act: "Try Again",
    hint: "This device isn't online. Merro carries on with its work on its server, and Corvane looks again when you're back online.",
  },
  "signed-out": { tag: "Sign in to use Merro", act: "Sign In", hint: "Sign in to use Merro." },
  asleep: {
    tag: "Merro is asleep",
    act: "Wake Merro",
    hint: "Merro is asleep. It sleeps after 30 minutes with nothing to do, and wakes by itself when you use it.",
  },
  stopping: {
    tag: "Merro is going to sleep",
    act: "Wake Merro",
    hint: "Merro is going to sleep. It wakes by itself when you use it.",
  },
  waiting: {
    tag: "Merro is waiting its turn",
    hint: "Another Merro of your firm is awake. This one starts when that one goes to sleep.",
  },
  starting: { tag: "Merro is starting", hint: "Merro is starting." },
  failed: { tag: "Merro's server didn't start", act: "Start Again", hint: "Merro's server didn't start." },
  silent: {
    tag: "Merro's server isn't answering",
    act: "Reconnect",
    hint: "Merro's server is on but isn't answering. It may be restarting after an update. Corvane keeps trying.",
  },
  restarting: {
    tag: "Merro is restarting",
    hint: "Merro is restarting on its server. Corvane looks again every few seconds.",
  },
  unknown: { tag: "Merro is offline", act: "Try Again", hint: "Corvane can't reach Merro right now." },
} as const satisfies Record<string, Cause>;

export type CauseName = keyof typeof CAUSES;

/** Looked at again sooner than the others. */
export const SOONER_MS: { [cause in CauseName]?: number } = {
  starting: 5000,
  waiting: 15_000,
  restarting: 15_000,
  unknown: 15_000,
};

/** `status` is what the desktop app last heard; in a browser there is none. */
export function causeWords(name: CauseName, status: AgentStatus | null, inApp: boolean): Cause {
  const cause: Cause = CAUSES[name];
  const { eta, reason } = status ?? {};
  if (name === "starting" && eta)
    return { ...cause, hint: `Merro is starting. ${eta[0]!.toUpperCase()}${eta.slice(1)} left.` };
  if (name === "failed" && /stopped answering/i.test(reason ?? ""))
    return { ...cause, hint: "Merro's server stopped answering." };
  if (name === "unknown" && inApp) return { ...cause, act: "Reconnect" };
  return cause;
}

const SERVER_STATES: ReadonlyMap<string, CauseName> = new Map([
  ["asleep", "asleep"],
  ["asleep_needs_you", "asleep"],
  ["waiting_turn", "waiting"],
  ["starting", "starting"],
  ["stopping", "stopping"],
  ["failed", "failed"],
]);

/** From the Hub's word on the agent's server. `code` is what the request to that server failed with. */
export function causeOf({ error, hub, state }: AgentStatus, code: string, isOnline: boolean): CauseName {
  if (error === "signed-out") return "signed-out";
  // The Hub not answering says nothing of this device, which knows best whether it is online.
  if (error) return hub && !isOnline ? "offline" : code === "asleep" ? "asleep" : "unknown";
  return SERVER_STATES.get(state ?? "") ?? "silent";
}
