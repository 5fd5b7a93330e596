/** Why nothing may be changed now, in the words that every refused write fails with; null when all is open. */
let reason: string | null = null;

export function setReadOnly(words?: string | null): void {
  reason = words || null;
}

export const readOnlyReason = (): string | null => reason;

const POSTS =
  "deedmaps projects deedmap/upload registries registry/allow registry/check registry/account registry/pages jobs " +
  "jobs/settings job/stop job/reply job/auto job/continue job/checkpoint job/retry-source job/brief browser/take " +
  "browser/give browser/stop browser/input";
const WRITES: ReadonlySet<string> = new Set([
  ...POSTS.split(" ").map((route) => `POST ${route}`),
  ...["deedmap", "chain", "file", "registry"].map((route) => `PUT ${route}`),
]);

/** Whether a read-only store refuses this call. */
export const isWrite = (method: string, route: string): boolean =>
  method === "DELETE" || WRITES.has(`${method} ${route}`);
