import { createHash } from "node:crypto";
import { join } from "node:path";
import { promisify } from "node:util";
import { brotliCompress, brotliDecompress, constants } from "node:zlib";
import { nextTurn } from "../../src/base";
import { readWhole } from "../disk";
import { type Edits, edited, editsFrom, type Lines, linesOf } from "./edits";

/**
 * What documents held, each content once under its SHA-256. A year of a firm's saves differs from save to save in a few
 * lines, so a content is kept as the lines that are new since an earlier one, and every so often whole.
 */
export interface Contents {
  /** Resolves to its name, once it is safely there. `before` names the content that it was made from. */
  keep(bytes: Buffer, before?: string): Promise<string>;
  read(sha: string): Promise<Buffer<ArrayBuffer>>;
}

interface Kept {
  /** The content that the edits were made on; none where it is kept whole. */
  on?: string;
  /** How many others must be read for this one. */
  depth: number;
  edits: Edits;
}

const DEEPEST = 50;
const compress = promisify(brotliCompress);
const decompress = promisify(brotliDecompress);
const QUICK = { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } };

export function contentsIn(folder: string, put: (file: string, bytes: Buffer) => Promise<void>): Contents {
  async function keep(bytes: Buffer, before?: string): Promise<string> {
    const sha = digest(bytes);
    if (await open(sha).catch(() => null)) return sha; // one that is gone or damaged is kept anew
    const lines = linesOf(bytes);
    await nextTurn(); // each part of this takes a while for a large chain, and others wait
    const base = before ? await open(before).catch(() => null) : null; // a damaged one mustn't damage those after it
    const kept = base && asEdits(before!, base, lines);
    await (kept ? store(sha, lines, kept, base.files) : storeWhole(sha, lines));
    return sha;
  }

  const storeWhole = (sha: string, lines: Lines) =>
    store(sha, lines, { depth: 0, edits: [lines.bytes.toString("latin1")] }, []); // byte for byte, whatever the letters

  async function store(sha: string, lines: Lines, kept: Kept, on: Iterable<[string, Buffer]>): Promise<Opened> {
    const json = JSON.stringify(kept);
    await nextTurn();
    const packed = await compress(json, QUICK);
    await put(join(folder, sha), packed);
    return remember(sha, { lines, depth: kept.depth, files: new Map([...on, [sha, packed]]) });
  }

  /** From memory only while the disk has all of it too: what is built on it must be there after a restart. */
  async function open(sha: string): Promise<Opened> {
    const last = opened.get(sha);
    if (last && (await isOnDisk(last))) return last;
    return fromDisk(sha).catch((error) => {
      if (!last) throw error;
      return storeWhole(sha, last.lines); // damaged since it was last used
    });
  }

  async function isOnDisk({ files }: Opened): Promise<boolean> {
    const same = [...files].map(async ([name, packed]) => packed.equals(await readWhole(join(folder, name))));
    return (await Promise.all(same).catch(() => [false])).every(Boolean);
  }

  async function fromDisk(sha: string): Promise<Opened> {
    const steps: Kept[] = [];
    const files = new Map<string, Buffer>();
    for (let next: string | undefined = sha; next; next = steps.at(-1)!.on) {
      if (files.has(next)) throw new Error(`The saved content ${sha} is built on itself.`);
      const packed = await readWhole(join(folder, next));
      files.set(next, packed);
      steps.push(JSON.parse(String(await decompress(packed))));
    }
    const lines = steps.reduceRight((before, { edits }) => edited(before, edits), linesOf(Buffer.alloc(0)));
    if (digest(lines.bytes) !== sha) throw new Error(`The saved content ${sha} is damaged.`);
    return remember(sha, { lines, depth: steps.length - 1, files });
  }

  return { keep, read: async (sha) => Buffer.from((await open(sha)).lines.bytes) };
}

/** Null where so little stays the same that it is better kept whole. */
function asEdits(on: string, base: Opened, lines: Lines): Kept | null {
  if (base.depth >= DEEPEST) return null;
  const edits = editsFrom(base.lines, lines);
  const fresh = edits.reduce((sum, edit) => sum + (typeof edit === "string" ? edit.length : 16), 0);
  return fresh < lines.bytes.length / 2 ? { on, depth: base.depth + 1, edits } : null;
}

interface Opened {
  lines: Lines;
  depth: number;
  /** What it was read from, as it lay on the disk: its own file, and those of the contents that it is built on. */
  files: ReadonlyMap<string, Buffer>;
}

/** The contents last used, by their SHA-256: the next save is made on one of them. */
const opened = new Map<string, Opened>();
const MOST_OPENED = 4;

function remember(sha: string, content: Opened): Opened {
  opened.delete(sha);
  opened.set(sha, content);
  if (opened.size > MOST_OPENED) opened.delete(opened.keys().next().value!);
  return content;
}

/** Whether a file on the disk is a content of this kind. */
export const isContent = (file: string): boolean => /[\\/]\.versions[\\/]contents[\\/][0-9a-f]{64}$/.test(file);

/** The words that came with one content, as JSON. All that a project ever held stands in one of them. */
export const readFresh = async (file: string): Promise<Buffer> => decompress(await readWhole(file));

const digest = (bytes: Buffer): string => createHash("sha256").update(bytes).digest("hex");
