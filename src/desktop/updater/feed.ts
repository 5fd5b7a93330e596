/**
 * What the updater may trust: its feeds, the installers they may name, and the answers of the download host. All of it
 * is set here, inside the app's package, and never read from a file beside the installed app. Every check fails closed,
 * and its reasons are only logged.
 */
import { createPublicKey, type KeyObject, verify } from "node:crypto";
import type { Readable } from "node:stream";
import { isRecord } from "../../base";

/** The feed of one app that updates itself, in a folder of the download host. */
export interface Feed {
  folder: string;
  /** Each version's files lie in a folder of its name. */
  hasVersionFolders: boolean;
  cache: string;
  /** Its installers' whole names, by system as Node.js names it. */
  installers: Readonly<Record<string, RegExp>>;
}

const installersOf = (name: string): Feed["installers"] => ({
  win32: new RegExp(`^${name}-Setup\\.exe$`),
  darwin: new RegExp(`^${name}-mac-(?:arm64|x64)\\.(?:zip|dmg)$`),
  linux: new RegExp(`^${name}-linux-(?:x86_64|arm64)\\.AppImage$`),
});

export const FEEDS: Readonly<Record<"corvane" | "viewer", Feed>> = {
  corvane: {
    folder: "/desktop/corvane/",
    hasVersionFolders: true,
    cache: "corvane-desktop-updater",
    installers: installersOf("Corvane"),
  },
  viewer: {
    folder: "/desktop/latest/viewer/",
    hasVersionFolders: false,
    cache: "corvane-viewer-updater",
    installers: installersOf("Corvane-Viewer"),
  },
};

/** The feed file of a system. Linux has one for every processor: the update client would ask for others by itself. */
export function feedFile(system: string): string {
  const suffix = system === "darwin" ? "-mac" : system === "linux" ? "-linux" : "";
  return `latest${suffix}.yml`;
}

/** The largest installer that a feed may name. */
export const MAX_BYTES = 600 * 1024 ** 2;
/** The most that any other answer may bring: a feed, a blockmap, an error page. */
export const SMALL_BYTES = 4 * 1024 ** 2;
export const VERSION_RE = /^(?:0|[1-9]\d{0,3})(?:\.(?:0|[1-9]\d{0,3})){2}$/;

export type FeedKey = { key: KeyObject } | { broken: true } | null;

/** The key that the feed must be signed with. Null: it is read unsigned. A broken one refuses every feed. */
export function feedKey(pem: unknown): FeedKey {
  if (pem === null || pem === undefined || pem === "") return null;
  // A private key would give its public half, and mustn't be in the package at all.
  if (typeof pem !== "string" || pem.includes("PRIVATE")) return { broken: true };
  try {
    const key = createPublicKey(pem);
    return key.asymmetricKeyType === "ed25519" ? { key } : { broken: true };
  } catch {
    return { broken: true };
  }
}

/** Whether the feed's text, exactly as it came, has this signature. */
export function feedSigned(text: unknown, signature: unknown, feedKey: FeedKey): boolean {
  if (!feedKey || !("key" in feedKey) || typeof text !== "string" || typeof signature !== "string") return false;
  const written = signature.trim();
  if (!/^[A-Za-z0-9+/]{86}==$/.test(written)) return false;
  try {
    return verify(null, Buffer.from(text), feedKey.key, Buffer.from(written, "base64"));
  } catch {
    return false;
  }
}

const MOST_FILES = 8;

/** Why what a feed says is unacceptable, or null. `base` is the address of the feed's folder. */
export function refusal(info: unknown, base: string, feed: Feed, system: string): string | null {
  if (!isRecord(info)) return "no update info";
  const version = textOf(info.version);
  if (!VERSION_RE.test(version)) return `a version that isn't x.y.z: ${version.slice(0, 40)}`;
  if (info.packages !== undefined && info.packages !== null) return "a web installer";
  const { files } = info;
  if (!Array.isArray(files) || files.length === 0 || files.length > MOST_FILES) return "no files, or too many";
  const installer = Object.hasOwn(feed.installers, system) ? feed.installers[system] : undefined;
  if (!installer) return "no installer for this system";
  for (const file of files) {
    const { url, sha512, size } = isRecord(file) ? file : {};
    const reason =
      addressRefusal(url, new URL(base), installer, feed.hasVersionFolders ? version : null) ??
      (/^[A-Za-z0-9+/]{86}==$/.test(textOf(sha512)) ? null : "a file with no sha512") ??
      (isSize(size) ? null : `a file too big, or of no size: ${textOf(size)}`);
    if (reason) return reason;
  }
  return null;
}

const isSize = (size: unknown): boolean =>
  Number.isInteger(size) && (size as number) > 0 && (size as number) <= MAX_BYTES;

/** `version` where each version has a folder of its own. */
function addressRefusal(url: unknown, base: URL, installer: RegExp, version: string | null): string | null {
  if (typeof url !== "string" || !URL.canParse(url, base)) return "a file address that isn't one";
  const address = new URL(url, base);
  // An empty query has its sign alone.
  if (address.origin !== base.origin || address.username || address.password || /[?#]/.test(address.href)) {
    return "a file on another host, or with a query";
  }
  if (!address.pathname.startsWith(base.pathname)) return "a file outside the feed's folder";
  let path: string;
  try {
    path = decodeURIComponent(address.pathname.slice(base.pathname.length));
  } catch {
    return "a file name that isn't one";
  }
  const folders = path.split("/");
  const name = folders.pop()!;
  if (folders.join("/") !== (version ?? "") || folders.length !== (version === null ? 0 : 1)) {
    return `a file outside ${version === null ? "the feed's folder" : "its version's folder"}: ${path.slice(0, 80)}`;
  }
  return installer.test(name) ? null : `not this app's installer: ${name.slice(0, 80)}`;
}

const textOf = (value: unknown): string =>
  typeof value === "string" || typeof value === "number" ? String(value) : "";

export type Headers = Readonly<Record<string, string | readonly string[] | undefined>>;
/** By its path, the size of each file that the last accepted feed named. */
export type Sizes = ReadonlyMap<string, number>;

/** Why an answer is refused as its headers arrive, or null. */
export function answerRefusal(status: number, headers: Headers, path: string, sizes: Sizes): string | null {
  if (status >= 300 && status < 400) return "a redirect";
  const encoding = valuesOf(headers, "content-encoding").find((value) => value.toLowerCase() !== "identity");
  if (encoding !== undefined) return `an answer encoded (${encoding.slice(0, 20)})`;
  if (valuesOf(headers, "transfer-encoding").length > 0) return "an answer sent in pieces (Transfer-Encoding)";
  const [written, ...more] = valuesOf(headers, "content-length");
  if (written === undefined || more.length > 0 || !/^\d{1,15}$/.test(written)) {
    return "an answer with no length, or more than one";
  }
  const length = Number(written);
  const size = sizes.get(path);
  if (size !== undefined && status === 200) {
    return length === size ? null : `a file of ${length} bytes where the feed says ${size}`;
  }
  if (size !== undefined && status === 206) return length > size ? "a part bigger than the file" : null;
  return length > SMALL_BYTES ? `an answer too big (${length} bytes)` : null;
}

/** The most bytes that an answer may bring. */
export function answerMost(status: number, headers: Headers, path: string, sizes: Sizes): number {
  const most = (status === 200 || status === 206 ? sizes.get(path) : undefined) ?? SMALL_BYTES;
  const [written = ""] = valuesOf(headers, "content-length");
  const length = /^\d+$/.test(written) ? Number(written) : Number.NaN;
  return Number.isSafeInteger(length) ? Math.min(length, most) : most;
}

/** Every value of a header, however its name is written and however often it came. */
function valuesOf(headers: Headers, name: string): string[] {
  return Object.entries(headers)
    .filter(([key]) => key.toLowerCase() === name)
    .flatMap(([, value]) => value ?? [])
    .map((value) => value.trim());
}

/**
 * Counts an answer's bytes as they come in, before anybody can read them. The piece that passes `most` calls `stop`, and
 * neither it nor anything later reaches a reader; not the end either, for the answer would seem whole. Gives a function
 * that tells the bytes counted so far.
 */
export function counted(answer: Pick<Readable, "push">, most: number, stop: (reason: string) => void): () => number {
  const push = answer.push.bind(answer);
  let bytes = 0;
  answer.push = (piece: unknown, encoding?: BufferEncoding) => {
    if (bytes > most) return false;
    if (piece === null) return push(null);
    bytes += typeof piece === "string" ? Buffer.byteLength(piece) : (piece as Uint8Array).byteLength;
    if (bytes <= most) return push(piece, encoding);
    stop(`an answer bigger than it may be (past ${most} bytes)`);
    return false;
  };
  return () => bytes;
}
