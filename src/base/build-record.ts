/** What this copy of the page is. A page that the firm's server serves carries no record. */
export interface BuildRecord {
  /** The single-file copy: it looks for no server. */
  offline?: boolean;
  version?: string;
  /** The day it was built, YYYY-MM-DD. */
  built?: string;
  /** What changed, a short sentence each. */
  notes?: string[];
  /** The edition that only shows. */
  viewer?: boolean;
  /** The page runs in the desktop app. */
  desktop?: boolean;
  /** The firm's agent, while the desktop app holds a session with it. */
  merro?: { name: string; agent: string };
}

export function buildRecord(): BuildRecord {
  return (globalThis as { CORVANE_BUILD?: BuildRecord }).CORVANE_BUILD ?? {};
}
