/** What the chat says where this copy can't sign in to the agent by itself. */
export const SIGNIN_LINES = [
  "Merro works with you here once Corvane is signed in to your Corvane account.",
  "Signing in from this app comes with an update. Everything you do by hand works now, and your projects stay on this computer.",
] as const;

/** For a copy that the agent's side refuses as too old. */
export { UPDATE_LINE } from "../../store";

/** One plain line for each state of the way to the agent. */
export const MERRO_LINES = {
  checking: "Signing in to Merro…",
  "signed-out": "Sign in to use Merro.",
  asleep: "Merro is asleep. Waking it up…",
  starting: "Starting Merro…",
  waiting: "Merro is waiting its turn. It starts as soon as it can.",
  failed: "Merro didn't start. Try again in a minute.",
  ready: "Merro is ready. Opening your projects with Merro…",
  unreachable: "Merro can't be reached just now. Try again in a minute.",
  busy: "Merro is busy just now. Try again in a minute.",
  clock: "This device's clock is wrong. Set it right, then try again.",
  none: "Merro isn't set up for your account yet.",
  "agent-update": "Merro needs an update before it works with this copy of Corvane. Try again later.",
  choose: "Which Merro do you want to use?",
} as const;

export type ConnectState = keyof typeof MERRO_LINES;

/** These end a try. They are kept as a note with Try Again, also over the reload back to the device's projects. */
export const NOTE_STATES: ReadonlySet<string> = new Set<ConnectState>([
  ...(["none", "unreachable", "busy", "clock", "agent-update", "failed"] as const),
]);
