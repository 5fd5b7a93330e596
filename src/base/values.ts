/** Reading values that may be anything: a file's, a server's, a caught error's. Nothing here fails. */

import { AWAY, UNREACHABLE } from "./download";

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value);

export const recordOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** Each browser's own words where code that is loaded when it is needed doesn't come; the build's tool has some too. */
const NOT_LOADED = /dynamically imported module|Importing a module script failed|Unable to preload/;

/** What went wrong, in words. `triesAgain`: Corvane does it again by itself, and nobody has to. */
export function messageOf(error: unknown, { triesAgain = false } = {}): string {
  const message = (error as { message?: string } | null | undefined)?.message || String(error);
  // A web server in front of Corvane's answers in its place, with a page of its own.
  if (message === UNREACHABLE || /^HTTP 50[234]$/.test(message)) return triesAgain ? UNREACHABLE : AWAY;
  if (message === "HTTP 413") return "That's more than the web server in front of Corvane lets through (HTTP 413).";
  // The server is out of reach, or has a newer page since this one was opened.
  if (!NOT_LOADED.test(message)) return message;
  return "This part of Corvane couldn't be loaded. Check your connection, then try again or reload the page.";
}
