import { readFileSync } from "node:fs";
import { join } from "node:path";
import { isRecord } from "../../base";
import { ADDRESSES } from "../addresses";
import type { Copy } from "../shell/copy";
import type { OwnFiles } from "../shell/own-files";
import { tried } from "../tried";
import type { Platform } from "../types";
import { createChecking, type Told } from "./checking";
import { afterCheck, type CheckRecord } from "./checks";
import {
  answerMost,
  answerRefusal,
  counted,
  FEEDS,
  type FeedKey,
  feedFile,
  feedKey,
  feedSigned,
  MAX_BYTES,
  refusal,
  SMALL_BYTES,
  VERSION_RE,
} from "./feed";
import { complain, say } from "./log";
import { canInstall, publisherOk, windowsSigner } from "./signers";
import { timingsOf } from "./timings";

const STATE = "update-state.json";
const PRE_RELEASE = /^\d+\.\d+\.\d+-[A-Za-z0-9.-]+$/;

interface UpdaterOptions extends Pick<Copy, "DEV" | "env" | "version"> {
  kind: "corvane" | "viewer" | null;
  /** The package's own name for the folder of downloads. */
  cacheName?: string;
  files: OwnFiles;
  platform: Platform;
  /** The portable Windows build is replaced by its owner. */
  isPortable: boolean;
  send(told: Told): void;
}

export type UpdaterInstance = NonNullable<ReturnType<typeof start>>;

export const Updater = {
  start,
  refusal,
  feedSigned,
  feedKey,
  feedFile,
  answerRefusal,
  answerMost,
  afterCheck,
  canInstall,
  publisherOk,
  counted,
  windowsSigner,
  FEEDS,
  MAX_BYTES,
  SMALL_BYTES,
  VERSION_RE,
};

/** Null where this copy never updates itself. */
function start(options: UpdaterOptions) {
  const { kind, version, cacheName, DEV, env, files, platform, isPortable, send } = options;
  const feed = kind && FEEDS[kind];
  if (!feed || isPortable) return null;
  const address = feedAddress(feed.folder, env("CORVANE_UPDATE_ORIGIN"));
  if (!address) return null;
  if (!VERSION_RE.test(version) && !PRE_RELEASE.test(version)) {
    complain(`this copy's version isn't one: ${version}`);
    return null;
  }
  const key = keyOf(env("CORVANE_UPDATE_FEED_KEY"));
  const checksInstall = env("CORVANE_UPDATE_CHECKS_INSTALL") === "1";
  const timings = () => timingsOf(env);
  const keep = (record: CheckRecord): void => {
    files.writeOwn(STATE, JSON.stringify(record)).catch(() => {}); // the next check writes again
  };
  const kept = recordIn(join(files.folder, STATE));
  if (!kept) keep({ lastOk: Date.now(), missed: 0 });
  const checking = createChecking({
    timings,
    keep,
    record: kept ?? { lastOk: Date.now(), missed: 0 },
    isOnline: () => platform.net.isOnline(),
    tell: (told) => tried(() => send(told)),
  });

  async function begin(): Promise<void> {
    const { ok, own } = await canInstall(checksInstall);
    if (!ok) say(`this copy can't install updates itself (${process.platform}): it only says when one is out`);
    const cache = cacheName && /^corvane-[a-z]+-updater$/.test(cacheName) ? cacheName : feed!.cache;
    const { createClient } = await import("./client");
    const more = { address: address!, feed: feed!, key, timings, installs: ok, own, cache };
    checking.begin(createClient({ platform, DEV, version, ...more }), ok);
  }

  begin().catch((error) => complain(`the updater didn't start: ${error.message}`));
  return { ...checking, checkSoon: () => void checking.check() };
}

/** The feed's folder on the download host; a copy run from its sources may look on this machine instead. */
function feedAddress(folder: string, given: string | undefined): string | null {
  if (!given) return new URL(folder, ADDRESSES.updates).href;
  if (!URL.canParse(given)) return null;
  const { protocol, hostname, origin } = new URL(given);
  return protocol === "http:" && hostname === "127.0.0.1" ? new URL(folder, origin).href : null;
}

function keyOf(given: string | undefined): FeedKey {
  const key = feedKey(given || ADDRESSES.feedKey);
  if (key && "broken" in key) complain("the build's feed key isn't an Ed25519 public key: every feed is refused");
  return key;
}

function recordIn(path: string): CheckRecord | null {
  const record: unknown = tried(() => JSON.parse(readFileSync(path, "utf8")));
  if (!isRecord(record)) return null;
  const { lastOk, missed } = record;
  return {
    lastOk: Number.isFinite(lastOk) ? (lastOk as number) : Date.now(),
    missed: Number.isInteger(missed) ? (missed as number) : 0,
  };
}
