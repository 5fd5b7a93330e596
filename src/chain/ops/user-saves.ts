/**
 * The server's record of what the owner saved. The agent writes the chain's file too, so a mark "by the user" in it proves
 * nothing: where the server keeps a record, in a folder the agent can't write, only a mark found there is believed.
 */
import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import { isRecord } from "../../base";
import { type Host, host } from "../host";
import { instrumentOf } from "../model/document";
import { list, textOf } from "../model/text";
import type { EventRecord, UserSaves } from "../types";

/** Where the agent's own container, and no other, has the record folder. */
const USER_SAVES_MOUNT = "/opt/corvane-saves";
/** Records of older forms named deeds without their parties: their marks count again once the owner saves anew. */
const RECORD_FORM = 4;

/** The folder of the records, or null where none is kept. */
export function userSavesDir(): string | null {
  const env = host()?.env;
  return env?.CORVANE_USER_SAVES || env?.CORVANE_USER_SAVES_DIR || null;
}

/** What the owner saved of a chain; null where there is no record to ask. */
export function userSavesOf(file: string | null | undefined): UserSaves | null {
  const machine = host();
  const folder = userSavesDir();
  if (!machine || !folder || !file) return null;
  const { fs, path } = machine;
  const record = path.join(folder, `${sha256Hex(realPath(machine, file))}.json`);
  try {
    // A record that isn't there says "nothing saved yet" only where the folder itself can be read.
    fs.readdirSync(folder);
  } catch {
    return noSaves(true);
  }
  try {
    const saved: unknown = JSON.parse(fs.readFileSync(record, "utf8"));
    return isRecord(saved) ? savesFrom(saved) : noSaves(true);
  } catch (error) {
    return noSaves((error as NodeJS.ErrnoException).code !== "ENOENT");
  }
}

/** Whether a mark on the user is to be believed. */
export function userMarkCounts(file: string | null | undefined, kind: unknown, parts: readonly unknown[]): boolean {
  if (!userSavesDir()) return true;
  return userSavesOf(file)?.marks.has(userMarkDigest(kind, parts)) ?? false;
}

/** SHA-256 of a text's UTF-8 bytes, in lower-case hexadecimal. The platform's own answers only later, by a promise. */
export const sha256Hex = (text: string): string => bytesToHex(sha256(utf8ToBytes(text)));

/** The server makes its digests the same way, byte for byte. */
export function userMarkDigest(kind: unknown, parts: readonly unknown[]): string {
  return sha256Hex(JSON.stringify([kind, ...parts].map(textOf)));
}

/** A deed as the record names it, with its parties: a mark is lost when another deed takes its id. */
export function deedIdentity(event: EventRecord): string {
  const instrument = instrumentOf(event);
  const [book, page] = [trimmed(instrument.book), trimmed(instrument.page)];
  const deed = book && page ? `bp:${book}-${page}` : `id:${trimmed(event.id)}`;
  return [deed, trimmed(event.date), folded(event.grantor), folded(event.grantee)].join("|");
}

/** Whether this process runs in the agent's own container. */
export function merroContainer(): boolean {
  try {
    return host()?.fs.statSync(USER_SAVES_MOUNT).isDirectory() ?? false;
  } catch {
    return false;
  }
}

function realPath({ fs, path }: Host, file: string): string {
  try {
    return fs.realpathSync(file);
  } catch {
    return path.resolve(file);
  }
}

function savesFrom({ v, notes, revs, marks }: Record<string, unknown>): UserSaves {
  const current = v === RECORD_FORM;
  return {
    notes: current && isRecord(notes) ? notes : {},
    revs: list(revs).map(Number),
    marks: new Set(current ? list(marks).map(textOf) : []),
    missing: false,
    older: !current,
  };
}

function noSaves(missing: boolean): UserSaves {
  return { notes: {}, revs: [], marks: new Set(), missing };
}

const trimmed = (value: unknown) => textOf(value).trim();
const folded = (party: unknown) => textOf(party).toLowerCase().split(/\s+/).filter(Boolean).join(" ");
