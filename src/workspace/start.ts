import { buildRecord } from "../base";
import { CorvaneLook, CorvanePdf, Menus } from "../frame";
import { LocalApi, ServerApi } from "../store";
import { continueStart } from "./after-start";
import type { Workspace } from "./context";
import * as chainLoading from "./documents/chain-loading";
import * as documents from "./documents/documents";
import * as openDocument from "./documents/open-document";
import * as commands from "./menus/commands";
import * as editMode from "./menus/edit-mode";
import * as help from "./menus/help";
import * as menus from "./menus/menus";
import * as settings from "./menus/settings";
import * as unitsDialog from "./menus/units-dialog";
import { editionOf } from "./page/edition";
import { toast, watchSignIn } from "./page/notices";
import { settingsStore } from "./page/settings";
import { applyTextSize } from "./page/text-size";
import * as projectFiles from "./projects/project-files";
import { createProjectVersion } from "./projects/project-version";
import * as projects from "./projects/projects";
import * as recent from "./projects/recent";
import * as unsavedMap from "./projects/unsaved-map";
import { published } from "./published";
import * as following from "./windows/following";
import * as fullScreen from "./windows/full-screen";
import * as layouts from "./windows/layouts";
import * as linkLoop from "./windows/link-loop";
import * as mapWindow from "./windows/map-window";
import { findPanes } from "./windows/panes";
import * as views from "./windows/views";
import * as windows from "./windows/windows";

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
  const menuParts = [
    layouts,
    projects,
    projectFiles,
    unitsDialog,
    commands,
    settings,
    help,
    menus,
    recent,
    unsavedMap,
    editMode,
  ];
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
