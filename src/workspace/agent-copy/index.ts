import { desktopBridge, folderOf, joinPath, nameOf } from "../../base";
import type { ApiError } from "../../store/types";
import type { ChainLoading } from "../documents/chain-loading";
import { chainNamedBy } from "../documents/chain-loading";
import type { ChainAnswer } from "../documents/open-chain";
import type { Ground } from "../ground";
import { keptCopy } from "../page/place";
import type { MapWindow } from "../windows/map";
import { createChip, type KeptSpace, wordsOnCopy } from "./chip";
import { copyOf, type ReadChain } from "./copying";
import { chainDocuments } from "./names";
import type { AgentProjectCopy } from "./types";

/** The agent's project on this device: a copy to view, and its documents, for while the agent can't be reached. */
export interface AgentCopy {
  /** The page opened on the copy, or on nothing while it waits for the agent. */
  readonly isOpen: boolean;
  has(map: string | null | undefined): boolean;
  /** Says what the page opened on. */
  show(): void;
  /** A project that isn't in the copy was opened. */
  leave(): void;
  /** Lets the copy go; for good, unless told otherwise: this page then writes no other. */
  drop(forGood?: boolean): Promise<void>;
  /** Null until the desktop app has said it. */
  readonly keptSpace: KeptSpace | null;
  readKeptSpace(): Promise<void>;
}

const SOON_MS = 1500;
const APART_MS = 60_000;
const EVERY_MS = 180_000;
const TITLE_LENGTH = 200;

interface Needs extends Pick<Ground, "build" | "edition" | "place" | "settings" | "commands" | "toast"> {
  storage: Pick<Ground["storage"], "api" | "apiJSON" | "init" | "merroCopy">;
  map: Pick<MapWindow, "path" | "doc">;
  loading: Pick<ChainLoading, "listeners">;
}

export function createAgentCopy(ws: Needs): AgentCopy {
  const { build, edition, place, storage, settings, commands, toast, map, loading } = ws;
  const store = storage.merroCopy;
  let isOpen = place.copy !== null || place.waits;
  let chip: ReturnType<typeof createChip> | null = null;
  let keptSpace: KeptSpace | null = null;

  let isOff = false;
  let chain: ReadChain | null = null;
  let copiedAt = 0;
  let due = { at: Number.POSITIVE_INFINITY, timer: 0 as unknown as ReturnType<typeof setTimeout> };
  // One at a time: each copy ends by removing every other, also one half written.
  let work = Promise.resolve();
  let isQueued = false;

  /** `soon`: the page is being hidden, and may not come back. */
  function plan(soon: boolean): void {
    if (isOff || !map.path) return;
    const wait = soon ? SOON_MS : Math.max(SOON_MS, APART_MS - (Date.now() - copiedAt));
    if (Date.now() + wait >= due.at) return;
    clearTimeout(due.timer);
    due = { at: Date.now() + wait, timer: setTimeout(copyInTurn, wait) };
  }

  function copyInTurn(): void {
    due.at = Number.POSITIVE_INFINITY;
    if (isQueued) return;
    isQueued = true;
    work = work.then(() => {
      isQueued = false;
      return copyNow().catch(() => {}); // the next one tries again
    });
  }

  async function copyNow(): Promise<void> {
    const { path, doc } = map;
    if (isOff || !path || !doc) return;
    copiedAt = Date.now();
    const files = await copyOf(storage, path, doc, chain);
    if (!files || isOff || map.path !== path) return;
    const at = Date.now();
    const folder = await store.keep(nameOf(folderOf(path)), files);
    if (isOff) return; // letting it go waits its turn, and clears this one too
    const { name = "", agent = "" } = build.merro ?? {};
    const title = String(doc.title || nameOf(path).replace(/\.deedmap$/, "")).slice(0, TITLE_LENGTH);
    const copy: AgentProjectCopy = { map: `${folder}/${nameOf(path)}`, title, at, agent: name, agentId: agent, from: path };
    if (!settings.set("merroCopy", copy)) settings.del("merroCopy"); // the old record's files are gone
  }

  function drop(forGood = true): Promise<void> {
    if (forGood) isOff = true;
    settings.del("merroCopy");
    work = work.then(async () => {
      settings.del("merroCopy");
      await store.clear().catch(() => {}); // the next copy replaces it
    });
    return work;
  }

  /** A copy of another agent's project, or of one that its server no longer has, isn't kept. */
  async function check(): Promise<void> {
    const copy = keptCopy(settings);
    if (!copy) return;
    const { name = "", agent = "" } = build.merro ?? {};
    if (copy.agentId ? copy.agentId !== agent : copy.agent !== name) return drop(false);
    const { server } = await storage.init();
    if (!server || !copy.from) return;
    const address = `deedmap?meta=1&path=${encodeURIComponent(copy.from)}`;
    await storage.apiJSON(address).catch(({ status, offline }: ApiError) => {
      if (status === 404 && !offline) return drop(false);
    });
  }

  /** The map that shows this chain, if it is the open one. */
  const mapOf = ({ path }: ChainAnswer): string => {
    const named = chainNamedBy(map.doc);
    return map.path && named && joinPath(folderOf(map.path), named) === path ? map.path : "";
  };

  function keepDocuments(answer: ChainAnswer): void {
    const { path, doc } = answer;
    const shownBy = mapOf(answer);
    const title = (shownBy && map.doc?.title) || doc.title || doc.target || "";
    // What the app refuses is told again with the next read.
    void desktopBridge()
      ?.keepDocuments?.(path, String(title), chainDocuments(doc, path), shownBy)
      .catch(() => {});
  }

  async function readKeptSpace(): Promise<void> {
    keptSpace = (await desktopBridge()?.keptDocumentsSize?.().catch(() => null)) ?? keptSpace;
    chip?.tell(keptSpace);
  }

  if (edition.MERRO_DESK) {
    void check();
    loading.listeners.add((answer) => {
      chain = answer;
      plan(false);
      keepDocuments(answer);
    });
    setInterval(() => plan(false), EVERY_MS);
    document.addEventListener("visibilitychange", () => document.hidden && plan(true));
  }

  return {
    get isOpen() {
      return isOpen;
    },
    has: (path) => !!path && store.has(path),
    show() {
      if (!isOpen) return;
      chip = createChip(place.copy, () => void commands.run("merro.signIn"));
      if (!place.copy) return;
      toast(wordsOnCopy(place.copy));
      void readKeptSpace();
    },
    leave() {
      if (!isOpen) return;
      isOpen = false;
      settings.set("place", "computer");
      chip?.remove();
      chip = null;
    },
    drop,
    get keptSpace() {
      return keptSpace;
    },
    readKeptSpace,
  };
}
