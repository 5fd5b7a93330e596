import type { ShellAnswer, ShellRequest } from "../base/types";
import type { Handle } from "./bridge/requests";
import type { Copy } from "./shell/copy";
import type { OwnFiles } from "./shell/own-files";
import type { Platform } from "./types";

export interface DocumentsDeps {
  handle: Handle;
  copy: Pick<Copy, "env" | "isFull">;
  files: OwnFiles;
  platform: Pick<Platform, "app" | "shell">;
  toMerro(request: ShellRequest): Promise<ShellAnswer>;
  /** An agent is in use: only then is anything kept or forgotten. */
  ready(): boolean;
}

export interface DocumentsInstance {
  /** A kept document by its name "<sha256>.<ext>", still there and still the same. */
  file(name: string): Promise<{ path: string; mime: string } | null>;
}

/** To come: the agent's documents, kept on this device. */
export const Documents = {
  create({ handle }: DocumentsDeps): DocumentsInstance | null {
    handle("docs-keep", () => ({ error: "refused" }));
    handle("docs-forget", () => ({ error: "refused" }));
    handle("docs-have", () => ({ names: [] }));
    handle("docs-size", () => ({ bytes: 0, count: 0, visible: false, place: "" }));
    handle("docs-show", () => ({ error: "failed" }));
    handle("docs-remove", () => ({ freed: 0 }));
    return null;
  },
};
