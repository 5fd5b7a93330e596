import { extensionOf, isRecord, listOf, nameOf, recordOf } from "../../../base";
import { loadCorvaneProject } from "../../../store";
import type { ListedFile, ProjectStorage } from "../../../store/types";
import { kindOf, mimeOf } from "../words";

/** One of a project's own files, as it is shown and saved. */
export interface ProjectFile {
  /** Where it lies in the store. */
  path: string;
  name: string;
  kind: string;
  size: number;
  type: string;
}

export interface ListingStore extends ProjectStorage {
  list(dir: string): Promise<Pick<ListedFile, "path" | "modified" | "size">[]>;
  /** The files that are there, and can't come through the desktop app. */
  tooLarge?: ReadonlySet<string>;
  file(path: string): Promise<Blob | null>;
}

/** Records of the program itself: the map, the chain of title, and what was said of the package. */
const RECORD = /\.(chain|deedmap|json|lock|tmp)$/i;
const OWN_FOLDER = /(^|\/)([^/]*\.history|\.drafts|\.corvane)\//;
const HISTORY = /\.history\//;

/**
 * The deed scans, plans and other files that a project holds or its map and chain use now. None of them is read
 * for that, so a project of any size is listed at once.
 */
export async function projectFiles(store: ListingStore, map: string): Promise<ProjectFile[]> {
  const sizes = new Map<string, number>();
  const { pack, zipRead, entryData } = await loadCorvaneProject();
  const { bytes } = await pack(addressesOf(store, sizes), map);
  const entries = zipRead(bytes);
  const text = async (entry: (typeof entries)[number]) => new TextDecoder().decode(await entryData(entry));

  const chain = entries.find(({ name }) => /\.chain$/i.test(name) && !HISTORY.test(name));
  const scans = scanNames(
    chain &&
      (await text(chain)
        .then(JSON.parse)
        .catch(() => null)),
  );
  const shown = entries.filter(({ name }) => !RECORD.test(name) && !OWN_FOLDER.test(name));
  const files = shown.map(async (entry): Promise<ProjectFile> => {
    const path = await text(entry);
    const file = nameOf(entry.name);
    const scan = entry.name.startsWith("library/") && scans.get(withoutExtension(file));
    const name = scan ? `${scan}.${extensionOf(file)}` : file;
    return { path, name, kind: scan ? "Deed scan" : kindOf(file), size: sizes.get(path) ?? 0, type: mimeOf(file) };
  });
  const inOrder = (one: ProjectFile, other: ProjectFile) =>
    one.kind.localeCompare(other.kind) || one.name.localeCompare(other.name);
  return (await Promise.all(files)).sort(inOrder);
}

/** The store with each file's address in place of its contents, but for the records that say what belongs together. */
function addressesOf(store: ListingStore, sizes: Map<string, number>): ProjectStorage {
  const { root } = store;
  let library: Promise<unknown> | null = null;

  async function list(dir: string) {
    // A chain's revisions aren't shown, and a hundred of them take half a minute to read.
    const files = (await store.list(dir)).filter(({ path }) => !HISTORY.test(path));
    for (const { path, size } of files) sizes.set(path, size);
    return files;
  }

  async function read(path: string): Promise<Uint8Array | null> {
    if (RECORD.test(path)) return store.read(path);
    if (!sizes.has(path)) {
      library ??= list(`${root.replace(/\/+$/, "")}/library`);
      await library;
    }
    if (!sizes.has(path)) {
      const bytes = await store.read(path); // kept somewhere else, as few files are
      if (!bytes) return null;
      sizes.set(path, bytes.length);
    }
    return new TextEncoder().encode(path);
  }
  return { root, list, read };
}

/** The names of the deeds and plans that the chain of title tells of, by their files' fingerprints. */
function scanNames(chain: unknown): Map<string, string> {
  const names = new Map<string, string>();
  const { events, asides } = recordOf(chain);
  for (const record of [...listOf(events), ...listOf(asides)].filter(isRecord)) {
    for (const [place, document] of listOf(record.documents).map(recordOf).entries()) {
      const fingerprint = document.sha256 || withoutExtension(nameOf(String(document.path ?? "")));
      if (!fingerprint) continue;
      const name = nameFor(record, document)
        .replace(/[\\/:*?"<>|]+/g, "-")
        .slice(0, 150);
      names.set(String(fingerprint), place ? `${name} (${place + 1})` : name);
    }
  }
  return names;
}

/** "1949-05-02 Warranty Deed Book 2101 Page 334 Howe to Marsh". */
function nameFor(record: Record<string, unknown>, document: Record<string, unknown>): string {
  const { type, book, page } = recordOf(record.instrument);
  const { date, kind, grantor, grantee } = record;
  const parts = [
    date,
    type || document.label || kind || "Instrument",
    book && page && `Book ${book} Page ${page}`,
    grantor && grantee && `${grantor} to ${grantee}`,
  ];
  return parts.filter(Boolean).join(" ");
}

const withoutExtension = (name: string): string => name.replace(/\.[^.]*$/, "");
