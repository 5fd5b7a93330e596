import { orStopped } from "../../base";
import { afterCheck, type CheckOutcome, type CheckRecord, type UpdateState } from "./checks";
import { VERSION_RE } from "./feed";
import { complain, say } from "./log";
import type { Timings } from "./timings";

export interface Told {
  state: UpdateState;
  version: string;
}

/** What a look at the feed found. */
export interface Found {
  version: string;
  isNewer: boolean;
  /** The feed's signature doesn't verify, so it offers nothing. */
  isRefused: boolean;
  /** The download that began, where this copy installs updates itself. */
  download?: { done: Promise<unknown>; cancel(): void };
}

/** The client that speaks with the download host. */
export interface UpdateClient {
  /** Null while the client can't work. */
  look(): Promise<Found | null>;
  /** Ends every request that is open. */
  endAll(): void;
  onBytes(callback: () => void): void;
  onReady(callback: (version: string) => void): void;
  /** False when it failed. */
  install(): boolean;
}

interface CheckingDeps {
  timings(): Timings;
  record: CheckRecord;
  keep(record: CheckRecord): void;
  tell(told: Told): void;
  isOnline(): boolean;
}

/** Looks for updates now and then, and downloads one in the background. Nothing here interrupts work. */
export function createChecking({ timings, record, keep, tell, isOnline }: CheckingDeps) {
  let client: UpdateClient | null = null;
  let installs = false;
  let isChecking = false;
  let ready: string | null = null;
  let last: Told | null = null;
  let onBytes = () => {};

  function inform(state: UpdateState, version = ""): void {
    last = { state, version };
    tell(last);
  }

  async function outcome(): Promise<CheckOutcome> {
    if (!isOnline()) throw new Error("offline");
    const found = await client!.look();
    if (!found) throw new Error("the updater isn't active");
    if (found.isRefused) return "refused";
    if (!found.isNewer) return "good";
    if (!installs) {
      if (VERSION_RE.test(found.version)) inform("available", found.version);
    } else if (found.download) await watched(found.download);
    return "good";
  }

  /** A download that brings nothing, or never ends, is given up; the next check begins it again. */
  async function watched({ done, cancel }: NonNullable<Found["download"]>): Promise<void> {
    const { stall, download } = timings();
    const line = new AbortController();
    const giveUp = (why: string) => () => {
      cancel();
      client!.endAll();
      line.abort(new Error(why));
    };
    let stalled: NodeJS.Timeout | number | undefined;
    onBytes = () => {
      clearTimeout(stalled);
      stalled = setTimeout(giveUp("the download stopped"), stall);
    };
    onBytes();
    const late = setTimeout(giveUp("the download took too long"), download);
    try {
      await orStopped(done, line.signal);
    } finally {
      onBytes = () => {};
      clearTimeout(stalled);
      clearTimeout(late);
    }
  }

  async function check(): Promise<void> {
    if (isChecking || ready || !client) return;
    isChecking = true;
    let result: CheckOutcome = "failed";
    let why = "the feed was refused";
    try {
      result = await outcome();
    } catch (error) {
      why = String((error as Error | undefined)?.message ?? error).slice(0, 300);
    }
    const moment = { now: Date.now(), told: last?.state ?? null, isReady: ready !== null, noteAfterMs: timings().note };
    const after = afterCheck(record, result, moment);
    Object.assign(record, after.record);
    keep(record);
    if (result !== "good") say(`no check this time (${why}); ${record.missed} in a row`);
    if (after.tell) inform(after.tell);
    isChecking = false;
  }

  function again(ms: number): void {
    const timer = setTimeout(() => void check().finally(() => again(timings().every)), ms);
    (timer as unknown as NodeJS.Timeout).unref?.(); // it never keeps the app from quitting
  }

  return {
    check,
    /** Begins, once it is known whether this copy may install updates itself. */
    begin(given: UpdateClient, mayInstall: boolean): void {
      client = given;
      installs = mayInstall;
      client.onBytes(() => onBytes());
      client.onReady((version) => {
        if (!installs || !VERSION_RE.test(version)) return;
        ready = version;
        inform("ready", version);
      });
      again(timings().first);
    },
    /** The downloaded version that waits to be installed. */
    ready: () => ready,
    /** What the page was told last. */
    last: () => last,
    /** Quits, installs and starts the app again. False when it can't. */
    install(): boolean {
      if (!ready || !client) return false;
      try {
        return client.install();
      } catch (error) {
        complain(`install: ${(error as Error).message}`);
        return false;
      }
    },
  };
}
