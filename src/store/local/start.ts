import { host } from "../host";
import { answerOwnLinks } from "../links";
import { ServerApi } from "../server";
import type { ServerInfo } from "../types";
import { countFromNow } from "./page-files";
import { seedStarterJob } from "./starter-job";

export interface Start {
  /** This start wrote the starter job afresh. */
  seeded: boolean;
  /** A server answers from now on. */
  server?: boolean;
  /** This start brought an older starter job up to date. */
  upgraded?: boolean;
}

let starting: Promise<Start> | null = null;
let found: ServerInfo | null = null;

export const server = (): ServerInfo | null => found;

/** Starts the store, once. Every storage call waits for it, so nothing in here may make one. */
export function init(): Promise<Start> {
  starting ??= start();
  return starting;
}

async function start(): Promise<Start> {
  answerOwnLinks();
  const offline = Boolean(host().CORVANE_BUILD?.offline);
  if (offline && !ServerApi.viaShell) return { seeded: false };
  found = await ServerApi.detect();
  if (found) return { seeded: false, server: true };
  // The offline copy starts empty also when its agent is only asleep.
  return offline ? { seeded: false } : seedStarterJob().finally(countFromNow);
}
