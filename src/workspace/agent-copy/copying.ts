import { folderOf, joinPath, nameOf } from "../../base";
import type { ChainDoc } from "../../chain/types";
import type { MapDoc } from "../../deedmap/types";
import { chainNamedBy } from "../documents/chain-loading";
import type { Storage } from "../ground";

const MB = 2 ** 20;
const FILE_MAX = 25 * MB;
const COPY_MAX = 60 * MB;

export interface CopiedFile {
  name: string;
  blob: Blob;
}

export interface ReadChain {
  path: string;
  doc: ChainDoc;
}

/**
 * A map with its chain of title and its own files, each named from the map's folder: what a viewer needs while the
 * store can't be reached. What is too large stays behind; null where that is the chain itself.
 */
export async function copyOf(
  storage: Pick<Storage, "api" | "apiJSON">,
  path: string,
  open: MapDoc,
  chain: ReadChain | null,
): Promise<CopiedFile[] | null> {
  const folder = folderOf(path);
  const doc = structuredClone(open);
  const files: CopiedFile[] = [];
  let total = 0;
  const add = (name: string, blob: Blob) => {
    total += blob.size;
    files.push({ name, blob });
  };

  const named = chainNamedBy(doc);
  if (chain && named && joinPath(folder, named) === chain.path) {
    const blob = new Blob([JSON.stringify(chain.doc)], { type: "application/vnd.corvane.chain+json" });
    if (blob.size > COPY_MAX) return null;
    doc.chain = nameOf(chain.path);
    add(doc.chain, blob);
  }

  const isOwn = (file: string) => file.startsWith(`${folder}/`);
  const layers = doc.layers.filter(({ src }) => typeof src === "string" && src && isOwn(joinPath(folder, src)));
  const paths = [...new Set(layers.map(({ src }) => joinPath(folder, src!)))];
  const sizes = await sizesOf(storage, paths);
  for (const file of paths) {
    // Asked first, so that no large scan is fetched to be left behind.
    const size = sizes[file]?.size ?? Number.POSITIVE_INFINITY;
    if (size > FILE_MAX || total + size > COPY_MAX) continue;
    const blob = await read(storage, file);
    if (!blob || blob.size > FILE_MAX || total + blob.size > COPY_MAX) continue;
    const name = file.slice(folder.length + 1);
    add(name, blob);
    for (const layer of layers) if (joinPath(folder, layer.src!) === file) layer.src = name;
  }

  const type = "application/vnd.corvane.deedmap+json";
  files.push({ name: nameOf(path), blob: new Blob([`${JSON.stringify(doc, null, 2)}\n`], { type }) });
  return files;
}

async function sizesOf({ apiJSON }: Pick<Storage, "apiJSON">, paths: string[]): Promise<Record<string, Sized>> {
  if (!paths.length) return {};
  return (await apiJSON<{ files: Record<string, Sized> }>("files/resolve", { method: "POST", json: { paths } })).files;
}

type Sized = { size: number } | null;

/** A layer whose file can't be read shows once the agent is connected. */
const read = ({ api }: Pick<Storage, "api">, path: string): Promise<Blob | null> =>
  api(`file?path=${encodeURIComponent(path)}`).then(
    (answer) => answer.blob(),
    () => null,
  );
