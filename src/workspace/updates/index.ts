import { desktopBridge, h } from "../../base";
import { Dialogs } from "../../frame";
import type { Later, Workspace } from "../types";
import { ownNotes } from "./notes";
import { createOffer } from "./offer";
import { UPDATE_WORDS, type UpdateWord } from "./words";

/** The app's own updates, and what each version brought. */
export interface Updates {
  /** The desktop app's last word; null until it has said any. */
  readonly now: UpdateWord | null;
  /** Restarts the app to install an update that is ready, but never over work that would be lost. */
  restart(): Promise<void>;
  /** Opens the download page in the system's browser. */
  openDownload(): void;
  /** This version's own release notes. */
  readonly notes: readonly string[];
  /** Shows them: once a version, or whenever `force` says so. */
  whatsNew(force?: boolean): void;
}

type Needs = Pick<Workspace, "build" | "edition" | "storage" | "settings" | "commands" | "map">;

const SEEN = "seenVersion";
const TRIES = 2;

export function createUpdates(ws: Needs, later: Later<"files">): Updates {
  const { build, edition, storage, settings, commands, map } = ws;
  const notes = edition.VIEWER ? [] : ownNotes(build);
  let now: UpdateWord | null = null;

  async function restart(): Promise<void> {
    for (let left = TRIES; map.unsaved && left > 0; left--) await map.flushSave().catch(() => {}); // it is asked about below
    if (storage.memoryWrites > 0 || map.unsaved) askToDownload();
    // The app closes as ever, and does nothing where no update is ready.
    else
      await desktopBridge()
        ?.restartToUpdate?.()
        .catch(() => {});
  }

  function askToDownload(): void {
    Dialogs.open({
      title: UPDATE_WORDS.keepTitle,
      body: UPDATE_WORDS.keep(),
      actions: [
        { label: UPDATE_WORDS.later },
        { label: UPDATE_WORDS.downloadProject, primary: true, run: () => void later().files.download() },
      ],
    });
  }

  function whatsNew(force = false): void {
    if (!notes.length || (!force && settings.get<unknown>(SEEN, "") === build.version)) return;
    settings.set(SEEN, build.version);
    Dialogs.open({
      title: `What's new in Corvane ${build.version}`,
      body: h("div", { class: "ask" }, h("ul", { class: "whats-new" }, ...notes.map((text) => h("li", { text })))),
      actions: [{ label: "Got it", primary: true }],
    });
  }

  commands.register({
    id: "help.whatsNew",
    label: "What's new",
    enabled: () => notes.length > 0,
    run: () => whatsNew(true),
  });

  const updates: Updates = {
    get now() {
      return now;
    },
    restart,
    openDownload() {
      desktopBridge()
        ?.openUpdate?.()
        .catch(() => {}); // the box with the offer stays
    },
    notes,
    whatsNew,
  };
  const showOffer = createOffer(updates);
  desktopBridge()?.onUpdate?.(({ state, version }) => {
    now = { state: String(state), version: String(version ?? "") };
    showOffer();
  });
  return updates;
}
