import { fetchFile, folderOf, joinPath, nameOf } from "../../base";
import type { ChainDoc } from "../../chain/types";
import type { MapDoc } from "../../deedmap/types";
import type { FileInfo } from "../../store/types";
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
  storage: Pick<Storage, "apiJSON">,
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
  const found = paths.length ? await resolve(storage, paths) : {};
  for (const file of paths) {
    const info = found[file];
    if (!info || info.size > FILE_MAX || total + info.size > COPY_MAX) continue;
    const blob = await read(info);
    if (!blob || blob.size > FILE_MAX || total + blob.size > COPY_MAX) continue;
    const name = file.slice(folder.length + 1);
    add(name, blob);
    for (const layer of layers) if (joinPath(folder, layer.src!) === file) layer.src = name;
  }

  const type = "application/vnd.corvane.deedmap+json";
  files.push({ name: nameOf(path), blob: new Blob([`${JSON.stringify(doc, null, 2)}\n`], { type }) });
  return files;
}

type Found = Pick<FileInfo, "size" | "url" | "unavailable"> | null;

const resolve = async ({ apiJSON }: Pick<Storage, "apiJSON">, paths: string[]): Promise<Record<string, Found>> =>
  (await apiJSON("files/resolve", { method: "POST", json: { paths } })).files;

/**
 * By its link, which leads to what the map has fetched already: a copy every few minutes mustn't fetch it all again. A
 * layer whose file can't be read shows once the agent is connected.
 */
const read = async ({ url, unavailable }: NonNullable<Found>): Promise<Blob | null> => {
  const answer = unavailable ? null : await fetchFile(url).catch(() => null);
  return answer?.ok ? answer.blob() : null;
};
