import type { Ground } from "../ground";

const LONGEST_MS = 600_000;

/** On a slow line what was asked for takes a minute: a line says so until it is there. */
export async function toldWhile<T>(toast: Ground["toast"], words: string, work: () => Promise<T>): Promise<T> {
  const line = toast(words, false, LONGEST_MS);
  try {
    return await work();
  } finally {
    line.remove();
  }
}
