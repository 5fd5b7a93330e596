import { createHash } from "node:crypto";
import { lstat, readFile } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { brotliCompress, brotliDecompress, constants } from "node:zlib";
import { type Edits, edited, editsFrom } from "./edits";

/**
 * What documents held, each content once under its SHA-256. A year of a firm's saves differs from save to save in a few
 * lines, so a content is kept as the lines that are new since an earlier one, and every so often whole.
 */
export interface Contents {
  /** Resolves to its name, once it is safely there. `before` names the content that it was made from. */
  keep(bytes: Buffer, before?: string): Promise<string>;
  read(sha: string): Promise<Buffer>;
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
    const file = join(folder, sha);
    if (await isThere(file)) return sha;
    const text = bytes.toString("latin1"); // byte for byte, whatever the letters
    const kept = (before && (await asEdits(before, text))) || { depth: 0, edits: [text] };
    await put(file, await compress(JSON.stringify(kept), QUICK));
    remember(sha, { text, depth: kept.depth });
    return sha;
  }

  async function asEdits(before: string, text: string): Promise<Kept | null> {
    const base = await open(before).catch(() => null); // a damaged one mustn't damage those after it
    if (!base || base.depth >= DEEPEST) return null;
    const edits = editsFrom(base.text, text);
    const fresh = edits.reduce((sum, edit) => sum + (typeof edit === "string" ? edit.length : 16), 0);
    return fresh < text.length / 2 ? { on: before, depth: base.depth + 1, edits } : null;
  }

  async function open(sha: string): Promise<Opened> {
    const known = opened.get(sha);
    if (known) return known;
    const { on, depth, edits }: Kept = JSON.parse(await readFresh(join(folder, sha)));
    const text = edited(on ? (await open(on)).text : "", edits);
    if (digest(Buffer.from(text, "latin1")) !== sha) throw new Error(`The saved content ${sha} is damaged.`);
    const whole = { text, depth };
    remember(sha, whole);
    return whole;
  }

  return { keep, read: async (sha) => Buffer.from((await open(sha)).text, "latin1") };
}

interface Opened {
  text: string;
  depth: number;
}

/** The contents last used, by their SHA-256: the next save is made on one of them. */
const opened = new Map<string, Opened>();
const MOST_OPENED = 8;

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

const isThere = (file: string): Promise<boolean> =>
  lstat(file).then(
    () => true,
    () => false,
  );
