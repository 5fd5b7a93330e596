import type { HistoryWindow } from "../editing/types";
import { type AgentCopy, createAgentCopy } from "./agent-copy";
import { createConsole } from "./console";
import type { Console } from "./console/types";
import { consoleHost } from "./console-host";
import { createDocuments, type Documents } from "./documents";
import { type ChainItems, createChainItems } from "./documents/chain-items";
import { type ChainLoading, createLoading } from "./documents/chain-loading";
import { createMapPick, type MapPick } from "./documents/map-pick";
import { createOpenChain, type OpenChain } from "./documents/open-chain";
import { createDocumentPicker, type DocumentPicker } from "./documents/open-document";
import { createEditors, type Editors } from "./editors";
import { createExceptions, type Exceptions } from "./exceptions";
import type { Ground } from "./ground";
import { createEditMenu, type EditMenu } from "./menus/edit-menu";
import { createMode, type EditMode } from "./menus/edit-mode";
import { createSelection, type Selection } from "./menus/selection";
import { createProjects, type Projects } from "./projects";
import { createHistory } from "./projects/history";
import { createOpenProject, type OpenProject, placeOf } from "./projects/open-project";
import { createProjectFiles, type ProjectFiles } from "./projects/project-files";
import { createRecent, type RecentProjects } from "./projects/recent";
import { createUnsaved, type UnsavedMap } from "./projects/unsaved-map";
import type { Later } from "./types";
import { createUpdates, type Updates } from "./updates";
import type { Windows } from "./windows";
import { createFullScreen, type FullScreen } from "./windows/full-screen";
import { createLayouts, type Layouts } from "./windows/layouts";
import { createLink, type LinkLoop } from "./windows/link-loop";

/** What works on the windows. Each part returns one object, and is handed what it needs. */
export interface Parts {
  /** The job that is open. What belongs to it ends with it. */
  readonly project: OpenProject;
  /** The chain of title that every window shows. */
  readonly chain: OpenChain;
  readonly loading: ChainLoading;
  readonly documents: Documents;
  readonly picker: DocumentPicker;
  readonly link: LinkLoop;
  readonly selection: Selection;
  readonly chainItems: ChainItems;
  readonly mapPick: MapPick;
  readonly agentCopy: AgentCopy;
  readonly fullScreen: FullScreen;
  readonly layouts: Layouts;
  readonly recent: RecentProjects;
  readonly projects: Projects;
  readonly files: ProjectFiles;
  readonly unsaved: UnsavedMap;
  readonly mode: EditMode;
  readonly history: HistoryWindow | null;
  readonly exceptions: Exceptions;
  readonly updates: Updates;
  readonly editMenu: EditMenu | null;
  readonly editors: Editors | null;
  readonly console: Console | null;
}

/** A part takes what stands before it at once, and what comes after it from `later()`. */
export function makeParts(ground: Ground, windows: Windows, later: Later): Parts {
  const below = { ...ground, ...windows };
  const project = createOpenProject(placeOf(ground.edition), () => {
    later().loading.letGo();
    windows.calibration?.projectEnded();
  });
  const chain = createOpenChain(ground, () => later().loading);
  const loading = createLoading({ ...below, project, chain }, later);
  const documents = createDocuments({ ...below, chain }, later);
  const link = createLink({ ...below, chain }, later);
  const picker = createDocumentPicker({ ...below, project, chain, documents, link }, later);
  const selection = createSelection(below, later);
  const chainItems = createChainItems({ ...below, chain }, later);
  const mapPick = createMapPick(below);
  const agentCopy = createAgentCopy({ ...below, loading }, later);

  const fullScreen = createFullScreen(windows);
  const layouts = createLayouts(below);
  const recent = createRecent(below);
  const projects = createProjects({ ...below, recent }, later);
  const files = createProjectFiles({ ...below, project, chain, loading, documents, agentCopy, projects }, later);
  const unsaved = createUnsaved(below);
  const mode = createMode(below, later);
  const history = createHistory({ ...below, project, chain, loading, mode }, later);
  const updates = createUpdates(below, later);
  const exceptions = createExceptions({ ...below, project, chain, loading, selection, mode }, later);
  const menuNeeds = { ...below, chain, selection, chainItems, mode };
  const editMenu = ground.edition.EDITS ? createEditMenu(menuNeeds, later) : null;

  const editors = createEditors({ ...below, chain, documents, picker, link, mode, mapPick }, later);
  const parts = { project, chain, loading, picker, link, projects, files, agentCopy, updates, editors };
  const console = windows.chat && createConsole(consoleHost({ ...below, ...parts, chat: windows.chat }, later));
  const forAll = { documents, selection, chainItems, mapPick, fullScreen, layouts, recent, unsaved, mode };
  return { ...parts, ...forAll, history, exceptions, editMenu, console };
}
