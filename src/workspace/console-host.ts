import { desktopBridge } from "../base";
import type { ChatElements, ConsoleEdition, ConsoleHost } from "./console/types";
import type { Edition } from "./page/edition";
import type { Workspace } from "./types";

type OfGround = "build" | "edition" | "storage" | "connection" | "settings" | "commands" | "toast";
type OfWindows = "map" | "timeline" | "chainView" | "titleFlow" | "docViewer" | "manager" | "panes";
type OfParts = "chain" | "loading" | "documents" | "link" | "projects" | "files";
type Needs = Pick<Workspace, OfGround | OfWindows | OfParts> & { chat: ChatElements };

/** The workspace as the agent's console sees it. */
export function consoleHost(ws: Needs): ConsoleHost {
  const { chain, loading, documents, files, projects, panes } = ws;
  const paneOf = { mapPane: "map", chainPane: "chain" };

  async function openProjectDocument(file: { path: string; name: string; subtitle: string }): Promise<void> {
    const { path, name: title, subtitle } = file;
    const found = (await documents.find([path]))[path] ?? null;
    ws.manager.open("doc");
    await documents.openLoose({ title, subtitle, docs: [{ label: title, file: found }] });
  }

  return {
    ...ws,
    edition: editionFor(ws.edition),
    pane: (id) => panes.find((pane) => pane.id === paneOf[id])?.el ?? null,
    chain: {
      get path() {
        return chain.path;
      },
      get doc() {
        return chain.doc;
      },
      get graph() {
        return chain.graph;
      },
      read: chain.read,
      done: loading.done,
    },
    openProjectDocument: (file) => void openProjectDocument(file),
    openMap: projects.openMap,
    projectStore: files.store,
    // Each is handed over once the workspace has it.
    revertTo: null,
    copy: null,
    updates: null,
    work: null,
    browser: null,
  };
}

function editionFor(edition: Edition): ConsoleEdition {
  const served = document.querySelector<HTMLMetaElement>('meta[name="corvane-edition"]')?.content;
  return {
    ...edition,
    DESK_CONNECT: edition.DESKTOP && !!desktopBridge()?.merroConnect,
    TRAINER: edition.MERRO && served === "trainer",
    BROWSER: false,
  };
}
