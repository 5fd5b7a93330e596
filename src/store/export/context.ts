/** What the export of one document knows: the rules for its paths, addresses and sources, and what was left out. */
import { nameOf } from "../../base";
import { looksLikePath, relPath, zipNorm } from "../project/paths";
import { addresses, cleanUrl, isAddress, WHOLE_ADDRESS } from "./address";
import { freeName, outsideName } from "./names";
import type { NoteContext } from "./notes";
import type { Scrub } from "./scrub";

/** Where the exported document lies, and what its export may say. Each part may be absent. */
export interface Exporting {
  /** The job's folder in the package. */
  zdir?: string;
  /** The document's own folder in the package. */
  base?: string;
  /** A storage path's package path, or null. */
  zipFor?(path: string): string | null;
  has?(packagePath: string): boolean;
  /** Whether a file of the package has this name, as a disk that ignores case reads it. */
  heldName?(name: string): boolean;
  /** The same for one folder of the package. */
  heldIn?(folder: string, name: string): boolean;
  /** What is written for a deed's source that is a path. */
  source?(path: string): string;
  notes?: ReadonlySet<string> | null;
  mine?: ReadonlySet<string>;
  others?: readonly string[];
}

export interface ExportContext extends NoteContext {
  path(path: string): string;
  url(text: string): string;
  source(source: string): string;
  /** Names of the files outside the project, in the order met. */
  outside: string[];
  /** How many values the export has no place for. */
  dropped: number;
}

const isAbsolute = (path: string): boolean => /^(?:[a-z]:\/|\/|~|file:)/i.test(path.replaceAll("\\", "/"));

/** A tile address reads like a path on a server, and is one only in a person's own folders. */
const isBasemap = (text: string): boolean =>
  text.includes("{z}") && !/^(?:file:|[a-z]:[\\/]|~|\\|\/(?:home|users|documents and settings)\/)/i.test(text);

export function exportContext(scrub: Scrub, given: Exporting = {}): ExportContext {
  const { heldName = () => false } = given;
  const outside: string[] = [];

  function path(written: string): string {
    if (isAddress(written)) return addresses(written);
    const inside = packagePlace(written, given);
    if (inside) {
      const free = freePlace(inside, scrub, given);
      return free && relPath(given.base ?? given.zdir!, free);
    }
    if (given.zdir === undefined && !isAbsolute(written)) return written;
    const name = outsideName(written, scrub, heldName);
    if (name) outside.push(name);
    return name;
  }

  return {
    scrub,
    path,
    url(text) {
      if (isBasemap(text)) return cleanUrl(text);
      // What a file is said to come from may be, or name, a path of the firm's own disk. The file's name is the client's.
      const plain = (words: unknown) => scrub(words, "origin");
      return isAbsolute(text) && readsAsPath(text) ? outsideName(text, plain, () => false) : plain(text);
    },
    source(source) {
      if (WHOLE_ADDRESS.test(source)) return cleanUrl(source);
      return readsAsPath(source) ? (given.source ?? path)(source) : scrub(source);
    },
    outside,
    dropped: 0,
    keepNotes: given.notes ?? null,
    notes: [],
    noteIds: new Set(),
    notesLeft: 0,
    at: null,
    mine: given.mine ?? new Set(),
    others: given.others ?? [],
  };
}

/** Deeds' sources that packing didn't take for paths may still name a computer's folders. */
function readsAsPath(source: string): boolean {
  if (looksLikePath(source)) return true;
  return /^(?:file:|[a-z]:\\|\\\\)/i.test(source) && (!/\s/.test(source) || /\.[A-Za-z0-9]{2,5}$/.test(source));
}

/** The package path that a path points to, when it is in the project's folder or the library. */
export function packagePlace(path: string, { zdir, base = zdir, zipFor }: Exporting): string | null {
  if (zdir === undefined) return null;
  const plain = path.replaceAll("\\", "/");
  const place = isAbsolute(plain) ? zipFor?.(plain) : zipNorm(`${base}/${plain}`);
  return place?.startsWith(`${zdir}/`) || place?.startsWith("library/") ? place : null;
}

/** A package path as it is when the package holds it; else its folders with a name that is free there. */
export function freePlace(place: string, scrub: Scrub, { has, heldIn }: Exporting): string {
  if (has?.(place)) return place;
  const folder = place.slice(0, -nameOf(place).length);
  const name = freeName(nameOf(place), scrub, (free) => heldIn?.(folder, free) ?? false);
  return name && folder + name;
}
