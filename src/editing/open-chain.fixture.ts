import { loadChainEditing } from "../chain";
import type { ChainDoc, FieldsOf, OperationName, Operations } from "../chain/types";
import { ApiError, type ApiOptions } from "../store/types";
import type { ChainEditDeps, ShownChain } from "./types";

const Chain = await loadChainEditing();
const ops: Operations = Chain.ops;

/** The editor's side of an open chain, on a store made up for the test. Others write to it with `merro`. */
export function openChain(doc: ChainDoc, path = "/outbox/job/job.chain") {
  const chains = new Map([[path, { mtime: 1, text: JSON.stringify(doc) }]]);
  const files = new Map<string, Blob | string>();
  const asked: string[] = [];
  const toasts: string[] = [];
  const store = {
    /** Fails the next calls whose method and route this matches, as often as it is listed. */
    failing: [] as RegExp[],
    /** Runs once, as the next save arrives. */
    beforeSave: null as (() => unknown) | null,
  };
  let shown: ShownChain;

  const stored = (at = path): ChainDoc => JSON.parse(chains.get(at)!.text);

  function read(at: string): void {
    const { mtime } = chains.get(at)!;
    const doc = stored(at);
    shown = { path: at, mtime, writable: true, doc, graph: Chain.build(doc), version: null };
  }

  async function api(route: string, { method = "GET", json, body }: ApiOptions = {}): Promise<Response> {
    const at = new URLSearchParams(route.split("?")[1]).get("path")!;
    const name = `${method} ${at}`;
    const failure = store.failing.findIndex((pattern) => pattern.test(name));
    if (failure >= 0) {
      store.failing.splice(failure, 1);
      throw new ApiError("The server went away.");
    }
    asked.push(name);
    if (route.startsWith("file?")) {
      if (method === "PUT") files.set(at, body!);
      else if (!files.has(at)) throw new ApiError("No such file.", { status: 404 });
      return method === "PUT" ? Response.json({ ok: true }) : new Response(files.get(at));
    }
    const arrives = store.beforeSave;
    store.beforeSave = null;
    await arrives?.();
    const { doc, base_mtime } = json as { doc: ChainDoc; base_mtime: number };
    const { mtime } = chains.get(at)!;
    if (base_mtime !== mtime) return new Response("changed", { status: 409 });
    chains.set(at, { mtime: mtime + 1, text: JSON.stringify(doc) });
    return Response.json({ ok: true, mtime: mtime + 1 });
  }

  const deps: ChainEditDeps = {
    api,
    toast: (text, isError) => void toasts.push(isError ? `! ${text}` : text),
    current: () => shown,
    async reload() {
      const failure = store.failing.findIndex((pattern) => pattern.test("reload"));
      if (failure >= 0) store.failing.splice(failure, 1);
      else if (shown.path) read(shown.path);
    },
  };
  read(path);

  return {
    deps,
    store,
    files,
    /** Every call the store answered, as "PUT /path". */
    asked,
    toasts,
    stored,
    /** Another project is opened, and its chain read. */
    open(doc: ChainDoc, at: string) {
      if (!chains.has(at)) chains.set(at, { mtime: 50, text: JSON.stringify(doc) });
      read(at);
    },
    /** The project went back to an old version: its file is that one again. */
    restore(doc: ChainDoc) {
      chains.set(path, { mtime: chains.get(path)!.mtime + 1, text: JSON.stringify(doc) });
    },
    /** The agent changes the stored chain; the page doesn't know yet. */
    merro<Name extends OperationName>(op: Name, fields: FieldsOf<Name>) {
      const { mtime } = chains.get(path)!;
      const { doc } = ops[op](stored(), fields);
      chains.set(path, { mtime: mtime + 1, text: JSON.stringify(doc) });
    },
  };
}
