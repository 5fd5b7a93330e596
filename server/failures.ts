import { Refusal } from "../src/store/serving";

/** What a person is told of a request that failed, by the server's doing or theirs. */
export function wordsFor(error: NodeJS.ErrnoException): { status: number; words: string; more?: object } {
  if (error instanceof Refusal) return { status: error.status, words: error.message, more: error.more };
  switch (error.code) {
    case "ENAMETOOLONG":
      return { status: 400, words: "That file name is too long." };
    case "EEXIST":
    case "ENOTDIR":
      return { status: 400, words: "There is a file where this needs a folder." };
    case "EACCES":
    case "EPERM":
    case "EROFS":
      return { status: 403, words: "The Corvane server isn't allowed to change that folder." };
    case "ENOSPC":
    case "EDQUOT":
      return { status: 507, words: "The Corvane server's disk is full, so this wasn't saved." };
  }
  return { status: 500, words: "The Corvane server couldn't finish that. Try again." };
}
