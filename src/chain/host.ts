/**
 * The machine under the chain, where there is one. The agent's command line runs the chain in Node.js, with a file system
 * at hand; in the page there is none, and whoever asks answers as if nothing were there. Asking for the modules at run
 * time keeps them out of the page.
 */
export interface Host {
  fs: typeof import("node:fs");
  path: typeof import("node:path");
  env: NodeJS.ProcessEnv;
  pid: number;
  /** Loads a script of the agent's, at once. Throws where it can't be loaded. */
  load(file: string): Record<string, unknown>;
}

export function host(): Host | null {
  const process = globalThis.process;
  const fs = process?.getBuiltinModule?.("node:fs");
  const path = process?.getBuiltinModule?.("node:path");
  if (!fs || !path) return null;
  return { fs, path, env: process.env, pid: process.pid, load };
}

/** The folder of the chain's own code, where the agent's tools stand beside it; null in the page. */
export function ownFolder(): string | null {
  const url = globalThis.process?.getBuiltinModule?.("node:url");
  const path = globalThis.process?.getBuiltinModule?.("node:path");
  return url && path && import.meta.url.startsWith("file:") ? path.dirname(url.fileURLToPath(import.meta.url)) : null;
}

/** Waits without letting anything else run: only a command line may. */
export function sleep(delayMs: number): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, delayMs);
}

function load(file: string): Record<string, unknown> {
  const { createRequire } = globalThis.process.getBuiltinModule("node:module");
  return createRequire(file)(file);
}
