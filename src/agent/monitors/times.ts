import { since } from "../progress/shown-step";

// Times as the agent's windows write them, in the user's own locale. The server's are epoch seconds.

export const clock = (at: number): string =>
  new Date(at * 1000).toLocaleTimeString([], { hour: "2-digit", minute: "2-digit", second: "2-digit" });

export const day = (at: number): string =>
  new Date(at * 1000).toLocaleDateString([], { month: "short", day: "numeric" });

/** "2 min 0 s". */
export const duration = (seconds: unknown): string => since(Math.round(Number(seconds) || 0) * 1000);
