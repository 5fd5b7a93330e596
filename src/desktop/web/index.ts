import { publicHost, reachable, webUrl } from "./addresses";
import { create } from "./browser";
import { fromHand, siteCookie, siteOf, toHand } from "./cookies";
import { cut } from "./cut";
import { bodyOf, cleanPairs, goalOf, KIND_SHAPES, PAIRS, SHAPES } from "./demo";
import { fileType, pdfPages } from "./facts";
import { PARTITION } from "./network";
import * as costWords from "./page/cost-words";
import { feeBoxes } from "./page/fee-boxes";
import { pierce } from "./pierce";
import * as secrets from "./secrets";
import { RECORDER } from "./steps";
import { cleanStep } from "./steps/clean";

export type { DeviceBrowserDeps, DeviceBrowserInstance } from "./browser";

/** The owner's own browser on the device, and the rules that it holds pages to. */
export const DeviceBrowser = {
  create,
  PARTITION,
  publicHost,
  reachable,
  webUrl,
  cut,
  siteOf,
  siteCookie,
  toHand,
  fromHand,
  pdfPages,
  fileType,
  ...costWords,
  feeBoxes,
  pierce,
  ...secrets,
  RECORDER,
  cleanStep,
  goalOf,
  SHAPES,
  KIND_SHAPES,
  bodyOf,
  cleanPairs,
  PAIRS,
};
