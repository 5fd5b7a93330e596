/** What this copy of the page is. One that looks for a server carries no record. */
export interface BuildRecord {
  /** It looks for no server: each single-file copy, and the Viewer wherever it lies. */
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
