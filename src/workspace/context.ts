import type { BuildRecord } from "../base/types";
import type { DeedMap } from "../deedmap";
import type { Commands, MenuBar, WindowManager } from "../frame/types";
import type { UnitsCard } from "../geometry";
import type { Api, ApiJSON } from "../store/types";
import type { ChainPane, Timeline, TitleFlowWindow, Viewer } from "../views/types";
import type { ChainLoading } from "./documents/chain-loading";
import type { Documents } from "./documents/documents";
import type { OpenDocument } from "./documents/open-document";
import type { EditMode } from "./menus/edit-mode";
import type { UnitsDialog } from "./menus/units-dialog";
import type { Edition } from "./page/edition";
import type { SettingsStore } from "./page/settings";
import type { ProjectFiles } from "./projects/project-files";
import type { ProjectVersion } from "./projects/project-version";
import type { Projects } from "./projects/projects";
import type { RecentProjects } from "./projects/recent";
import type { UnsavedMap } from "./projects/unsaved-map";
import type { FullScreen } from "./windows/full-screen";
import type { Layouts } from "./windows/layouts";
import type { LinkLoop } from "./windows/link-loop";
import type { Panes } from "./windows/panes";

/**
 * The one record that every part of the workspace and the agent console shares: what this copy is, the windows, what is
 * open in them, and the functions that the parts install for one another. Each part is one file with one `install`; it
 * may call the others' functions from its callbacks on, never while it installs. No window knows another: what one tells
 * passes through here.
 */
export interface Workspace
  extends Windows,
    ChainLoading,
    Documents,
    EditMode,
    FullScreen,
    Layouts,
    OpenDocument,
    ProjectFiles,
    Projects,
    UnitsDialog,
    UnsavedMap {
  readonly build: BuildRecord;
  readonly edition: Edition;
  readonly panes: Panes;
  readonly store: SettingsStore;
  /** The storage API. */
  readonly api: Api;
  readonly apiJSON: ApiJSON;
  /** A passing line in the window that the user works in; 0 ms is the usual time. */
  toast(text: string, isError?: boolean, ms?: number): HTMLElement;
  readonly projVer: ProjectVersion;
  link: LinkLoop;
  recent: RecentProjects;

  /** Edit or View, for the whole workspace. Changed through `setEditMode`. */
  editOn: boolean;
}

/** The windows and what drives them, each made once, in this order. */
export interface Windows {
  deedmap: ReturnType<typeof DeedMap.create>;
  /** Asks for a new map's units, over the map. The view-only edition has none. */
  unitsCard?: ReturnType<typeof UnitsCard.attach>;
  timeline: Timeline;
  chainView: ChainPane;
  titleFlow: TitleFlowWindow;
  docViewer: Viewer;
  windows: WindowManager;
  commands: Commands;
  menus: MenuBar;
}
