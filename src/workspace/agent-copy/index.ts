import { desktopBridge, folderOf, joinPath } from "../../base";
import { type ChainLoading, chainNamedBy } from "../documents/chain-loading";
import type { ChainAnswer } from "../documents/open-chain";
import type { Ground } from "../ground";
import type { Later } from "../types";
import type { MapWindow } from "../windows/map";
import { type CopyChip, createChip, wordsOnCopy } from "./chip";
import { createKeeping, type Keeping } from "./keeping";
import { chainDocuments } from "./names";

/** The agent's project on this device: a copy to view, and its documents, for while the agent can't be reached. */
export interface AgentCopy extends Pick<Keeping, "drop"> {
  /** The page opened on the copy, or on nothing while it waits for the agent. */
  readonly isOpen: boolean;
  has(map: string | null | undefined): boolean;
  /** Says what the page opened on. */
  show(): void;
  /** A project that isn't in the copy was opened. */
  leave(): void;
}

const EVERY_MS = 180_000;
const READING_MS = 8000;

interface Needs extends Pick<Ground, "build" | "edition" | "place" | "storage" | "settings" | "commands" | "toast"> {
  map: Pick<MapWindow, "path" | "doc">;
  loading: Pick<ChainLoading, "listeners">;
}

export function createAgentCopy(ws: Needs, later: Later<"console">): AgentCopy {
  const { edition, place, storage, settings, commands, toast, map, loading } = ws;
  const keeping = createKeeping(ws);
  let isOpen = place.copy !== null || place.waits;
  let chip: CopyChip | null = null;

  /** The open map, where it shows this chain: documents kept with it are let go with it. */
  function mapOf(chain: string): string {
    const named = chainNamedBy(map.doc);
    return map.path && named && joinPath(folderOf(map.path), named) === chain ? map.path : "";
  }

  function keepDocuments({ path, doc }: ChainAnswer): void {
    const shownBy = mapOf(path);
    const title = (shownBy && map.doc?.title) || doc.title || doc.target || "";
    // What the app refuses is told again with the next read.
    void desktopBridge()
      ?.keepDocuments?.(path, title, chainDocuments(doc, path), shownBy)
      .catch(() => {});
  }

  if (edition.MERRO_DESK) {
    void keeping.check();
    loading.listeners.add((answer) => {
      keeping.read(answer);
      keeping.plan(false);
      keepDocuments(answer);
    });
    setInterval(() => keeping.plan(false), EVERY_MS);
    document.addEventListener("visibilitychange", () => {
      if (document.hidden) keeping.plan(true);
    });
  }

  return {
    get isOpen() {
      return isOpen;
    },
    has: (path) => !!path && storage.merroCopy.has(path),
    show() {
      if (!isOpen) return;
      const { console: agent } = later();
      const signIn = () => void commands.run("merro.signIn");
      chip = createChip(place.copy, { signIn, space: () => agent?.keptSpace ?? null });
      if (!place.copy) return;
      toast(wordsOnCopy(place.copy), false, READING_MS);
      void agent?.readKeptSpace().then(() => chip?.tell());
    },
    leave() {
      if (!isOpen) return;
      isOpen = false;
      settings.set("place", "computer");
      chip?.remove();
      chip = null;
    },
    drop: keeping.drop,
  };
}
