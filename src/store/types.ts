/** Why a storage call failed: the answer's own words, and its HTTP status where there was one. */
export class ApiError extends Error {
  override name = "ApiError";
  status?: number;
  /** No answer came, or the request was never sent. */
  offline?: boolean;
  /** Why, as the desktop shell tells it: "asleep", "failed", "unreachable", "waking", or "". */
  merroCode?: string;
  waking?: boolean;
  signedOut?: boolean;
  /** This copy is too old for its server. */
  update?: boolean;
  needsSteps?: number;
  startNew?: boolean;
  /** The file is there, and too large to come through the desktop shell. */
  tooLarge?: boolean;

  constructor(message: string, members: Partial<Omit<ApiError, "name" | "message">> = {}) {
    super(message);
    Object.assign(this, members);
  }
}

/**
 * The `merroCode` of requests that the shell knows never to have reached the agent's server. Any other that wasn't
 * answered may have been done.
 */
export const NEVER_ARRIVED: ReadonlySet<string> = new Set(["waking", "asleep", "failed", "unreachable"]);

export interface ApiOptions {
  method?: string;
  /** The body as a JSON value; `body` is then ignored. */
  json?: unknown;
  /** The `doc` of `json` as JSON, where it is written already: of a large chain that takes a while. */
  docText?: Blob;
  body?: Blob | string | null;
  headers?: Record<string, string>;
  signal?: AbortSignal;
  /** A 409 is given as the answer instead of thrown. */
  allow409?: boolean;
  /** Write even while the store is read-only: opening a project file does. */
  import?: boolean;
  /** Read this computer's own store, whatever answers the rest. */
  computer?: boolean;
  /** The owner asked for this call, so a sleeping agent server may be woken for it. */
  wake?: boolean;
  noWake?: boolean;
  /** This is the one retry after a wake. */
  again?: boolean;
}

/** One storage call: a route with its query, and the answer or an `ApiError`. */
export type Api = (path: string, options?: ApiOptions) => Promise<Response>;
// biome-ignore lint/suspicious/noExplicitAny: each caller knows what its route answers
export type ApiJSON = <T = any>(path: string, options?: ApiOptions) => Promise<T>;

export interface ListedFile {
  /** The file's absolute store path. */
  path: string;
  name: string;
  size: number;
  /** Only ever compared, handed back as `base_mtime`, and shown as a date. */
  modified: number;
  mime: string;
}

/** A stored file with a link that the page can fetch or show. */
export interface FileInfo extends ListedFile {
  /** It can be shown in a page of its own, not only downloaded. */
  inline: boolean;
  url: string;
  /** The DXF made of a DWG layer file, or null when there is none that is up to date. */
  converted?: FileInfo | null;
  /** The server's file didn't come through the desktop shell. */
  unavailable?: boolean;
}

/** What packing and unpacking a project file need of a store. Paths are whole store paths. */
export interface ProjectStorage {
  /** The folder that holds deedmaps/ and library/. */
  root: string;
  /** A Windows disk keeps its files: some names it can't take. */
  onWindows?: boolean;
  /** Every file under a folder, at any depth. */
  list(dir: string): Promise<Pick<ListedFile, "path" | "modified">[]>;
  /** The file's bytes, or null when it can't be read for any reason. */
  read(path: string): Promise<Uint8Array | null>;
  /**
   * The same as a file that may lie on a disk, so that a large one isn't in the page's memory. A store that gives files
   * takes them in `write` too.
   */
  file?(path: string): Promise<Blob | null>;
  write?(path: string, bytes: Uint8Array | Blob): Promise<void>;
  /** The file as a gzip file, where the store gives any. */
  readGzip?(path: string): Promise<Uint8Array | null>;
  /** Writes what a gzip file holds. False where the store takes none. */
  writeGzip?(path: string, gzip: Blob): Promise<boolean>;
  remove?(dir: string): Promise<void>;
  /** Removes a project folder from a store that keeps what is removed. Resolves to what puts it back in place of a half-written one. */
  setAside?(dir: string): Promise<() => Promise<void>>;
  realpath?(path: string): Promise<string>;
  /** The names of the folders in a folder. */
  folders?(dir: string): Promise<string[]>;
}

/** What a Corvane server says of itself once it is found. */
export interface ServerInfo {
  version: string;
  api?: number;
  oldest_api?: number;
  edition?: string;
  outbox: string;
  projects: string;
  library: string;
  sample_map: string;
  mock?: boolean;
  /** It keeps its files on a Windows disk. */
  windows?: boolean;
  /** It takes and gives files as gzip. */
  gzip?: boolean;
  /** It takes a chain's save so, too. */
  gzipChains?: boolean;
}

export type * from "./project/types";
