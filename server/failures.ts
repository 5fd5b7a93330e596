import { Refusal } from "../src/store/serving";

/** What a disk's errors mean to a person. */
const BY_DISK: readonly [codes: string, status: number, words: string][] = [
  ["ENAMETOOLONG", 400, "That file name is too long."],
  ["EEXIST ENOTDIR", 400, "There is a file where this needs a folder."],
  ["EACCES EPERM EROFS", 403, "The Corvane server isn't allowed to use that folder."],
  ["EBUSY", 423, "Another program has that open on the Corvane server, or it is write-protected. Try again."],
  ["ENOSPC EDQUOT", 507, "The Corvane server's disk is full, so this wasn't saved."],
];

/** What a person is told of a request that failed, by the server's doing or theirs. */
export function wordsFor(error: NodeJS.ErrnoException): { status: number; words: string; more?: object } {
  if (error instanceof Refusal) return { status: error.status, words: error.message, more: error.more };
  const [, status, words] = BY_DISK.find(([codes]) => codes.split(" ").includes(error.code ?? "")) ?? [];
  return { status: status ?? 500, words: words ?? "The Corvane server couldn't finish that. Try again." };
}
