import type { ProjectStorage } from "../types";

export interface TestStore
  extends Required<Omit<ProjectStorage, "onWindows" | "realpath" | "folders" | "setAside" | "readGzip" | "writeGzip">> {
  onWindows?: boolean;
  files: Map<string, Uint8Array>;
  /** Every path that was read, in order. */
  reads: string[];
  realpath?: ProjectStorage["realpath"];
  setAside?: ProjectStorage["setAside"];
}

const bytesOf = (content: unknown): Uint8Array =>
  content instanceof Uint8Array
    ? content
    : new TextEncoder().encode(typeof content === "string" ? content : JSON.stringify(content));

/** A store in memory. Paths are below its root /outbox unless they begin with "/"; what isn't text or bytes is JSON. */
export function storeOf(contents: Record<string, unknown> = {}): TestStore {
  const whole = (path: string) => (path.startsWith("/") ? path : `/outbox/${path}`);
  const files = new Map(Object.entries(contents).map(([path, content]) => [whole(path), bytesOf(content)]));
  const reads: string[] = [];
  const store: TestStore = {
    files,
    reads,
    root: "/outbox/",
    async list(dir) {
      const found = [...files.keys()].filter((path) => path.startsWith(`${dir}/`));
      return found.map((path) => ({ path, modified: Date.UTC(2024, 4, 6, 7, 8, 10) }));
    },
    async read(path) {
      reads.push(path);
      return files.get(path) ?? null;
    },
    async file(path) {
      const bytes = await store.read(path);
      return bytes && new Blob([bytes as BlobPart]);
    },
    async write(path, content) {
      files.set(path, new Uint8Array(await new Blob([content as BlobPart]).arrayBuffer()));
    },
    async remove(dir) {
      for (const path of [...files.keys()]) if (path.startsWith(`${dir}/`)) files.delete(path);
    },
  };
  return store;
}

/** What a store holds, as text, for comparing. */
export const textsIn = (store: TestStore): Record<string, string> =>
  Object.fromEntries([...store.files].map(([path, bytes]) => [path, new TextDecoder().decode(bytes)]).sort());
