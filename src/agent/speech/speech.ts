import type { Speech } from "./types";

/** To come: until it stands, the microphone stays hidden. */
export const CorvaneSpeech: Speech = {
  attach: () => ({
    busy: false,
    shown: false,
    state: "idle",
    toggle: () => {},
    stop: () => {},
    transcribe: async () => "",
  }),
};
