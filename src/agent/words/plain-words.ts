import type { PlainWords } from "./types";

/** To come: until its rules stand, words stay as they are. */
export const CorvanePlainWords: PlainWords = {
  plain: (text) => text,
  plainly: (text) => ({ text, leaks: [] }),
};
