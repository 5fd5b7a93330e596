/*
 * Starts a server on a temporary folder for tests, and can put its request function in the place
 * of the global fetch until close is called.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { vi } from "vitest";
import { newPage, type Opened } from "../src/store/pages.fixture";
import { type Settings, startServer } from "./serve";

export async function openServerStore(): Promise<Opened> {
  const server = await openServer();
  vi.stubGlobal("fetch", server.fetch);
  const close = async () => {
    vi.unstubAllGlobals();
    await server.close();
  };
  return { store: await newPage(), again: newPage, close };
}

/** A server on a folder of its own, and a request function that knows its address. */
export async function openServer(settings: Partial<Settings> = {}) {
  const folder = await mkdtemp(join(tmpdir(), "corvane-"));
  const projects = join(folder, "projects");
  // Port 0 lets the system pick a free one; settings come last, so they win over these defaults.
  const server = await startServer({ port: 0, projects, page: folder, samples: folder, ...settings });
  // Taken before openServerStore stubs the global: looked up at each call, it would lead the
  // request function back to itself.
  const plain = globalThis.fetch;
  return {
    folder,
    projects,
    port: server.port,
    fetch: ((input, init) => plain(new URL(String(input), `http://127.0.0.1:${server.port}/`), init)) as typeof fetch,
    close: async () => {
      await server.close();
      await rm(folder, { recursive: true, force: true });
    },
  };
}
