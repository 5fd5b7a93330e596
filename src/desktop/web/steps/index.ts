import type { Steps, TabHost } from "../types";

/** To come: until then nothing is recorded. */
export const createSteps = (_: TabHost): Steps => ({
  documentReady() {},
  heard() {},
  visited() {},
  titled() {},
  setRecording: () => false,
});
