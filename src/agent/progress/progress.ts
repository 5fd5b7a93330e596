import { h } from "../../base";
import type { MerroProgress as Progress } from "./types";

/** To come: until it stands, a reply has found nothing. */
export const MerroProgress: Progress = {
  snapshot: () => ({ title: "", has: false, events: {}, lines: 0 }),
  begin: () => {},
  observe: () => false,
  summary: () => null,
  el: () => h("div"),
  labelOf: () => "",
};
