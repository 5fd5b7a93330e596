import type { ProjectStorage } from "../../src/store/types";
import { madeUpChain } from "./chain";

export const MAP = "/outbox/deedmaps/job/job.deedmap";
const JOB = MAP.slice(0, MAP.lastIndexOf("/"));

export interface ProjectSize {
  files: number;
  /** Of each file. */
  bytes: number;
  /** How many instruments the chain of title has; their documents are files of the library. */
  instruments?: number;
  /** A chain keeps a whole copy of itself with each change: how many, while its instruments were added. */
  copies?: number;
}

/** A job's store. Its scans are one and the same bytes, so that memory tells what packing itself takes. */
export function madeUpProject({ files, bytes, instruments = 0, copies = 0 }: ProjectSize): ProjectStorage {
  const scan = Uint8Array.from({ length: bytes }, (_, i) => (i * 2654435761) >>> 13);
  const chain = madeUpChain({ instruments });
  const json = (value: unknown) => new TextEncoder().encode(JSON.stringify(value));
  const documents = new Map([
    [MAP, json({ deedmap: "0.1", title: "Made-up town", layers: [], ...(instruments && { chain: "job.chain" }) })],
    [`${JOB}/job.chain`, json(chain)],
  ]);
  const library = chain.events.flatMap((event) =>
    (event.documents ?? []).map(({ path }) => path.replace("../..", "/outbox")),
  );
  const scans = Array.from({ length: files - library.length }, (_, i) => `${JOB}/scans/book-${i >> 6}/page ${i}.pdf`);
  const history = Array.from({ length: copies }, (_, i) => `${JOB}/job.chain.history/${i + 1}.chain`);
  const copy = (rev: number) =>
    json({ ...chain, rev, events: chain.events.slice(0, Math.ceil((rev * instruments) / copies)) });
  const paths = [...documents.keys(), ...scans, ...library, ...history];
  return {
    root: "/outbox",
    list: async (dir) => paths.filter((path) => path.startsWith(`${dir}/`)).map((path) => ({ path, modified: 0 })),
    read: async (path) => documents.get(path) ?? (history.includes(path) ? copy(history.indexOf(path) + 1) : scan),
  };
}
