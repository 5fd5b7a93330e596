import { readFile } from "node:fs/promises";
import { join, resolve } from "node:path";
import type { KeptDocument, ShellAnswer, ShellRequest } from "../../base/types";
import type { Handle } from "../bridge/requests";
import type { Copy } from "../shell/copy";
import type { OwnFiles } from "../shell/own-files";
import { tried } from "../tried";
import type { Platform } from "../types";
import { createStore, type Fetched, type Store } from "./store";

const INDEX = "merro-documents.json";

interface DocumentsDeps {
  handle: Handle;
  copy: Pick<Copy, "env" | "isFull">;
  files: OwnFiles;
  platform: Pick<Platform, "app" | "shell">;
  toMerro(request: ShellRequest): Promise<ShellAnswer>;
  /** The agent in use: only with one is anything kept or forgotten. */
  agent(): string | null;
}

export const Documents = { create, createStore, fetched };

/** The documents of the agent's projects, kept on this device so that they open while the agent sleeps. */
function create({ handle, copy, files, platform, toMerro, agent }: DocumentsDeps) {
  const { app, shell } = platform;
  let store: Store | null = null;

  /** A folder of their own in the user's Documents; null where the system has none. */
  function documentsFolder(): string | null {
    const given = copy.env("CORVANE_DOCUMENTS_DIR");
    return given ? resolve(given, "Corvane") : tried(() => join(app.getPath("documents"), "Corvane"), null);
  }

  function theStore(): Store | null {
    if (!copy.isFull) return null;
    store ??= createStore({
      visibleDir: documentsFolder(),
      fallbackDir: join(files.folder, "merro-documents"),
      readIndex: () =>
        readFile(join(files.folder, INDEX), "utf8").catch((error: NodeJS.ErrnoException) => {
          // Taken for an empty one, it would soon be written over.
          if (error.code !== "ENOENT") throw error;
          return "";
        }),
      writeIndex: (text) => files.writeOwn(INDEX, text),
      fetchDoc: async ({ path }) =>
        fetched(await toMerro({ method: "GET", path: `api/file?path=${encodeURIComponent(path)}` })),
    });
    return store;
  }

  handle("docs-keep", (chain: unknown, title: string, documents: KeptDocument[] | null, map: string) => {
    const [kept, id] = [theStore(), agent()];
    if (!kept || !id || typeof chain !== "string") return { error: "refused" };
    return kept.want(`${id}|${chain}`, String(title), documents, String(map));
  });
  handle("docs-have", (shas: string[] | null) => theStore()?.have(shas) ?? { names: [] });
  handle("docs-size", async () => {
    const none = { bytes: 0, count: 0, visible: false, dir: "" };
    const { bytes, count, visible, dir } = (await theStore()?.size()) ?? none;
    const isOwn = !copy.env("CORVANE_DOCUMENTS_DIR");
    return { bytes, count, visible, place: visible ? (isOwn ? "Documents › Corvane" : dir) : "" };
  });
  handle("docs-remove", () => theStore()?.removeAll() ?? { freed: 0 });
  handle("docs-forget", (maps: string[] | null) => {
    const [kept, id] = [theStore(), agent()];
    return kept && id ? kept.forget(`${id}|`, maps) : { error: "refused" };
  });
  handle("docs-show", async () => {
    const place = await theStore()
      ?.place()
      .catch(() => null);
    if (!place?.visible) return { error: "inside" };
    return (await shell.openPath(place.dir)) ? { error: "failed" } : { ok: true };
  });

  return copy.isFull ? { file: async (name: string) => theStore()!.file(name) } : null;
}

const GONE = new Set([400, 403, 404, 410]);

/** What the agent's answer to the request for a document means for the store. */
function fetched({ error, status = 0, bytes, text }: ShellAnswer): Fetched {
  if (error === "too-big") return { skip: "pass" };
  if (error === "refused" || (!error && GONE.has(status))) return { skip: true };
  if (error || status !== 200) return { stop: true };
  const given = bytes ?? (text === undefined ? undefined : new TextEncoder().encode(text));
  return given ? { bytes: given } : { stop: true };
}
