import { buildRecord, CorvaneLook, CorvanePdf, Menus } from "../frame";
import { LocalApi, ServerApi } from "../store";
import { continueStart } from "./after-start";
import * as chainLoading from "./chain-loading";
import * as commands from "./commands";
import type { Workspace } from "./context";
import * as documents from "./documents";
import * as editMode from "./edit-mode";
import { editionOf } from "./edition";
import * as following from "./following";
import * as fullScreen from "./full-screen";
import * as help from "./help";
import * as layouts from "./layouts";
import * as linkLoop from "./link-loop";
import * as mapWindow from "./map-window";
import * as menus from "./menus";
import { toast, watchSignIn } from "./notices";
import * as openDocument from "./open-document";
import { findPanes } from "./panes";
import * as projectFiles from "./project-files";
import { createProjectVersion } from "./project-version";
import * as projects from "./projects";
import { published } from "./published";
import * as recent from "./recent";
import { settingsStore } from "./settings";
import { applyTextSize } from "./text-size";
import * as unitsDialog from "./units-dialog";
import * as unsavedMap from "./unsaved-map";
import * as views from "./views";
import * as windows from "./windows";

/** Starts the workspace in the page, once. Every interface object is on the window by now. */
export function start(): void {
  void LocalApi.init(); // it asks for its server while the windows are made
  const ws = newWorkspace();
  // Hardly a job is without a scan. A renderer that can't be loaded is told where a document should show.
  if (!ws.edition.OFFLINE) void CorvanePdf().catch(() => {});
  nameEdition(ws);
  CorvaneLook.apply();
  applyTextSize(ws.store);
  hideLayersAtFirst(ws);
  watchSignIn();

  const parts = [mapWindow, views, chainLoading, documents, openDocument, linkLoop, following, windows, fullScreen];
  const menuParts = [layouts, projects, projectFiles, unitsDialog, commands, help, menus, recent, unsavedMap, editMode];
  for (const part of [...parts, ...menuParts]) part.install(ws);
  ws.applyStartLayout();
  Object.assign(window, { CorvaneNext: published(ws) });
  addEventListener("pagehide", () => void ws.deedmap.flushSave());
  void continueStart(ws);
}

function newWorkspace(): Workspace {
  const build = buildRecord();
  const page = globalThis as { CorvaneDesktop?: unknown; MerroChat?: unknown; ChainEdit?: unknown };
  const edition = editionOf({
    build,
    desktop: !!page.CorvaneDesktop,
    viaShell: ServerApi.viaShell,
    agent: !!page.MerroChat,
    editing: !!page.ChainEdit,
  });
  const ready = {
    build,
    edition,
    panes: findPanes(),
    store: settingsStore,
    api: LocalApi.api,
    apiJSON: LocalApi.apiJSON,
    toast,
    projVer: createProjectVersion(),
    commands: Menus.createCommands(),
    editOn: settingsStore.get<unknown>("editMode", true) !== false,
    chainState: { path: null, mtime: null, writable: false },
  };
  return ready as unknown as Workspace; // the parts install the rest
}

/** The styles leave out what this edition hasn't. */
function nameEdition({ edition }: Workspace): void {
  const { OFFLINE, VIEWER, MERRO, MERRO_SIGNIN } = edition;
  const names = { "offline-build": OFFLINE, "viewer-build": VIEWER, "no-merro": !MERRO, "merro-signin": MERRO_SIGNIN };
  for (const [name, holds] of Object.entries(names)) document.body.classList.toggle(name, holds);
  if (VIEWER) LocalApi.setReadOnly("This is the Corvane Viewer: it opens projects but doesn't change them.");
}

/** The map has the whole window until somebody asks for its layers. */
function hideLayersAtFirst({ store }: Workspace): void {
  if (store.get("layoutV2", 0)) return;
  store.set("layoutV2", 1);
  try {
    localStorage.setItem("corvane.dm.side", "false");
  } catch {
    // The list shows then, as it does by itself.
  }
}
