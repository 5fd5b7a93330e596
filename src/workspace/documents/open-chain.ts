import { messageOf } from "../../base";
import { Chain } from "../../chain";
import type { ChainDoc, ChainGraph } from "../../chain/types";
import type { Ground } from "../ground";

/** The chain of title that every window shows: read once, built once. */
export interface OpenChain {
  /** Null while no chain is open, also while one is on its way. */
  readonly path: string | null;
  /** The file's time at the read that gave `doc`: what a save sends back. Only ever compared. */
  readonly mtime: unknown;
  /** Also takes a save's time. Only the watch for other people's changes compares it. */
  readonly newestMtime: unknown;
  readonly writable: boolean;
  /** Also where it has errors: then only to be looked at, for nothing can be drawn or changed. */
  readonly doc: ChainDoc | null;
  /** Null where the chain has errors. */
  readonly graph: ChainGraph | null;
  /** The open map names a chain that couldn't be read. */
  readonly failed: boolean;
  /** Reads a chain and has it shown. Never rejects. */
  read(path: string): Promise<void>;
  /** Reads the open chain again, or the one that is on its way or couldn't be read. */
  reload(): Promise<void>;
  /** A change of ours went through. */
  saved(mtime: unknown, version: unknown): void;
  /** Empties the record and drops a read under way. */
  close(): void;
}

/** What the store answers of a chain. */
export interface ChainAnswer {
  path: string;
  mtime: unknown;
  writable?: boolean;
  doc: ChainDoc;
  version?: unknown;
  /** Marks on exceptions credited to the user that the firm's server has no record of, and that record's name. */
  marks_unrecorded?: number;
  marks_record?: string;
}

/** Who tells the windows. */
export interface ChainReads {
  /** `same` when this chain was open before; `built` is its graph, also where it has errors. */
  shown(answer: ChainAnswer, same: boolean, built: ChainGraph): void;
  /** `stays`: it was a reload, and the chain is open as it was. */
  failed(message: string, stays: boolean): void;
}

interface Needs {
  storage: Pick<Ground["storage"], "apiJSON">;
  versions: Pick<Ground["versions"], "note">;
}

const NONE = { path: null, mtime: null, newestMtime: null, writable: false, doc: null, graph: null, failed: false };

/** `told` is asked for at each answer. */
export function createOpenChain({ storage, versions }: Needs, told: () => ChainReads): OpenChain {
  let reads = 0; // a later read, or closing, overtakes this one
  let asked: string | null = null; // the chain that was last asked for

  async function read(path: string): Promise<void> {
    const mine = ++reads;
    asked = path;
    try {
      const answer = await storage.apiJSON<ChainAnswer>(`chain?path=${encodeURIComponent(path)}`);
      if (mine === reads) take(answer);
    } catch (error) {
      if (mine !== reads) return;
      const stays = open.path === path && open.graph !== null;
      if (!stays) Object.assign(open, NONE, { failed: true });
      told().failed(messageOf(error, { triesAgain: true }), stays);
    }
  }

  function take(answer: ChainAnswer): void {
    const { path, mtime, writable, doc, version } = answer;
    asked = path; // as its file is called, whose accents the map may write another way
    versions.note(path, version);
    const same = open.path === path;
    const built = Chain.build(doc);
    const isSound = !built.issues.some(({ level }) => level === "error");
    const graph = isSound ? built : null;
    Object.assign(open, { path, mtime, newestMtime: mtime, writable: !!writable, doc, graph, failed: false });
    told().shown(answer, same, built);
  }

  const open: OpenChain = {
    ...NONE,
    read,
    reload: async () => {
      if (asked !== null) await read(asked);
    },
    saved(mtime, version) {
      if (mtime !== null && mtime !== undefined) Object.assign(open, { newestMtime: mtime });
      versions.note(open.path, version);
    },
    close() {
      reads++;
      asked = null;
      Object.assign(open, NONE);
    },
  };
  return open;
}
