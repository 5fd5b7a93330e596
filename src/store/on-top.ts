// A save names the project's version that it goes on top of. It is refused when somebody saved anything of the project
// meanwhile, and sent again where its own file is still as we know it: the change holds.

/** How often it is sent again while others save the rest of the project. */
const MAX_RETRIES = 3;

/** The last time it names none: others who save the project all the while mustn't cost the user this change. */
export const namedVersion = (version: unknown, retries: number): number | undefined =>
  Number.isInteger(version) && (version as number) > 0 && retries < MAX_RETRIES ? (version as number) : undefined;

/** Whether a save that was refused can be sent again. `known` is the time that its file had when it was read. */
export const isOnlyBehind = (
  { reason, head, mtime }: { reason?: unknown; head?: unknown; mtime?: unknown },
  known: unknown,
  retries: number,
): boolean => reason === "behind" && !!head && known != null && mtime === known && retries < MAX_RETRIES;
