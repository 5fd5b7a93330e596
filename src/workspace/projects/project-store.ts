import type { ApiError, ListedFile, ProjectStorage } from "../../store/types";
import type { Storage } from "../ground";

export type ProjectStore = ProjectStorage &
  Required<Pick<ProjectStorage, "write">> & { list(dir: string): Promise<ListedFile[]> };

/** The open place's store, as packing and unpacking use it. A project file opens even where the store is read-only. */
export function projectStoreOf(storage: Pick<Storage, "api" | "apiJSON" | "OUTBOX" | "server">): ProjectStore {
  const { api, apiJSON } = storage;
  const file = (path: string) => `file?path=${encodeURIComponent(path)}`;
  const remove = (dir: string) =>
    apiJSON<{ deleted?: string }>(`files?dir=${encodeURIComponent(dir)}`, { method: "DELETE", import: true });

  async function setAside(dir: string) {
    const { deleted: name } = await remove(dir);
    return async () => {
      const half = await remove(dir).catch((error: ApiError) => {
        // Nothing was written yet. After any other failure the half stands, and the project would get another name.
        if (error.status !== 404) throw error;
      });
      await api("projects/restore", { method: "POST", json: { name } });
      // It would go on filling a disk that may be full. The project file still has it all.
      const gone = `projects/deleted?name=${encodeURIComponent(half?.deleted ?? "")}`;
      if (half) await api(gone, { method: "DELETE", import: true }).catch(() => {}); // it does no other harm
    };
  }

  return {
    get root() {
      return storage.OUTBOX;
    },
    list: async (dir) => (await apiJSON<{ files: ListedFile[] }>(`files/list?dir=${encodeURIComponent(dir)}`)).files,
    read: (path) =>
      api(file(path)).then(
        async (answer) => new Uint8Array(await answer.arrayBuffer()),
        () => null,
      ),
    async write(path, bytes) {
      await api(file(path), { method: "PUT", body: new Blob([bytes as Uint8Array<ArrayBuffer>]), import: true });
    },
    remove: async (dir) => void (await remove(dir)),
    /** A server's deleted projects wait until they are deleted for good; this page's own store keeps none. */
    get setAside() {
      return storage.server ? setAside : undefined;
    },
  };
}
