import { folderOf, nameOf } from "../../base";
import { isGone } from "../../store";
import type { Ground } from "../ground";
import { keptCopy } from "../page/place";
import type { MapWindow } from "../windows/map";
import { copyOf, type ReadChain } from "./copying";
import type { AgentProjectCopy } from "./types";

/** Writes the copy of the open project in its time, and lets it go. */
export interface Keeping {
  /** `soon`: the page is being hidden, and may not come back. */
  plan(soon: boolean): void;
  /** The chain of title as it was last read. */
  read(chain: ReadChain): void;
  /** Lets go of a copy of another agent's project, and of one that the agent's server no longer has. */
  check(): Promise<void>;
  /** Unless told otherwise for good: this page then writes no other. */
  drop(forGood?: boolean): Promise<void>;
}

const SOON_MS = 1500;
const APART_MS = 60_000;
const TITLE_LENGTH = 200;

interface Needs extends Pick<Ground, "build" | "settings"> {
  storage: Pick<Ground["storage"], "apiJSON" | "init" | "merroCopy">;
  map: Pick<MapWindow, "path" | "doc">;
}

export function createKeeping({ build, storage, settings, map }: Needs): Keeping {
  const store = storage.merroCopy;
  const { name = "", agent = "" } = build.merro ?? {};
  let isOff = false;
  let chain: ReadChain | null = null;
  let copiedAt = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let dueAt = Number.POSITIVE_INFINITY;
  // One at a time: each copy ends by removing every other, also one half written.
  let work = Promise.resolve();
  let isQueued = false;

  function plan(soon: boolean): void {
    if (isOff || !map.path) return;
    const wait = soon ? SOON_MS : Math.max(SOON_MS, APART_MS - (Date.now() - copiedAt));
    if (Date.now() + wait >= dueAt) return;
    clearTimeout(timer);
    dueAt = Date.now() + wait;
    timer = setTimeout(copyInTurn, wait);
  }

  function copyInTurn(): void {
    dueAt = Number.POSITIVE_INFINITY;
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
    if (isOff) return; // letting go waits its turn, and clears this one too
    const title = String(doc.title || nameOf(path).replace(/\.deedmap$/, "")).slice(0, TITLE_LENGTH);
    const record = { map: `${folder}/${nameOf(path)}`, title, at, agent: name, agentId: agent, from: path };
    const isKept = settings.set("merroCopy", record satisfies AgentProjectCopy);
    if (!isKept) settings.del("merroCopy"); // the last record's files are gone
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

  async function check(): Promise<void> {
    const copy = keptCopy(settings);
    if (!copy) return;
    if (copy.agentId ? copy.agentId !== agent : copy.agent !== name) {
      // Older versions didn't note whom their chats were with.
      if (copy.agentId) settings.set("chatsWith", settings.get("chatsWith", copy.agentId));
      return drop(false);
    }
    const { server } = await storage.init();
    if (server && copy.from && (await isGone(storage.apiJSON, copy.from))) await drop(false);
  }

  return {
    plan,
    read(read) {
      chain = read;
    },
    check,
    drop,
  };
}
