import type { Demonstrations, Steps, TabHost } from "../types";

const LATER = { error: "none", say: "Showing a search is still to come." };

/** To come. */
export const createDemonstrations = (_: TabHost, __: Steps): Demonstrations => ({
  demo: async () => LATER,
  deed: async () => LATER,
  capture() {},
});
