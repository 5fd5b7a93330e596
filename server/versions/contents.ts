import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { brotliCompress, brotliDecompress, constants } from "node:zlib";
import { nextTurn } from "../../src/base";
import { type Edits, edited, editsFrom, linesOf } from "./edits";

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
    if (await fromDisk(sha).catch(() => null)) return sha; // one that is gone or damaged is kept anew
    const text = bytes.toString("latin1"); // byte for byte, whatever the letters
    const lines = linesOf(text);
    await nextTurn(); // each part of this takes a while for a large chain, and others wait
    const kept = (before && (await asEdits(before, lines, text.length))) || { depth: 0, edits: [text] };
    const json = JSON.stringify(kept);
    await nextTurn();
    await put(join(folder, sha), await compress(json, QUICK));
    remember(sha, { lines, depth: kept.depth });
    return sha;
  }

  async function asEdits(before: string, lines: string[], size: number): Promise<Kept | null> {
    const base = await open(before).catch(() => null); // a damaged one mustn't damage those after it
    if (!base || base.depth >= DEEPEST) return null;
    const edits = editsFrom(base.lines, lines);
    const fresh = edits.reduce((sum, edit) => sum + (typeof edit === "string" ? edit.length : 16), 0);
    return fresh < size / 2 ? { on: before, depth: base.depth + 1, edits } : null;
  }

  const open = async (sha: string): Promise<Opened> => opened.get(sha) ?? fromDisk(sha);

  async function fromDisk(sha: string): Promise<Opened> {
    const steps: Kept[] = [];
    for (let next: string | undefined = sha; next; next = steps.at(-1)!.on) {
      steps.push(JSON.parse(await readFresh(join(folder, next))));
    }
    const lines = steps.reduceRight<string[]>((before, { edits }) => edited(before, edits), []);
    if (digest(Buffer.from(lines.join(""), "latin1")) !== sha) throw new Error(`The saved content ${sha} is damaged.`);
    const whole = { lines, depth: steps[0]!.depth };
    remember(sha, whole);
    return whole;
  }

  return { keep, read: async (sha) => Buffer.from((await open(sha)).lines.join(""), "latin1") };
}

interface Opened {
  lines: string[];
  depth: number;
}

/** The contents last used, by their SHA-256: the next save is made on one of them. */
const opened = new Map<string, Opened>();
const MOST_OPENED = 4;

function remember(sha: string, content: Opened): void {
  opened.delete(sha);
  opened.set(sha, content);
  if (opened.size > MOST_OPENED) opened.delete(opened.keys().next().value!);
}

/** Whether a file on the disk is a content of this kind. */
export const isContent = (file: string): boolean => /[\\/]\.versions[\\/]contents[\\/][0-9a-f]{64}$/.test(file);

/** The words that came with one content, as JSON. All that a project ever held stands in one of them. */
export const readFresh = async (file: string): Promise<string> => String(await decompress(await readFile(file)));

const digest = (bytes: Buffer): string => createHash("sha256").update(bytes).digest("hex");
