import type { SpeechWords } from "./types";

/** To come: until it stands, words stay as they were heard. */
export const CorvaneSpeechWords: SpeechWords = {
  number: () => null,
  tidy: (text) => text ?? "",
};
