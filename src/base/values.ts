/** Reading values that may be anything: a file's, a server's, a caught error's. Nothing here fails. */

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value);

export const recordOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** What went wrong, in words. */
export const messageOf = (error: unknown): string =>
  (error as { message?: string } | null | undefined)?.message || String(error);
