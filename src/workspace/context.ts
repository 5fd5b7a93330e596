import type { DeedMap } from "../deedmap";
import type { BuildRecord, Commands, MenuBar, WindowManager } from "../frame/types";
import type { UnitsCard } from "../geometry";
import type { Api, ApiJSON } from "../store/types";
import type { ChainPane, Timeline, TitleFlowWindow, Viewer } from "../views/types";
import type { ChainLoading } from "./chain-loading";
import type { Documents } from "./documents";
import type { EditMode } from "./edit-mode";
import type { Edition } from "./edition";
import type { FullScreen } from "./full-screen";
import type { Layouts } from "./layouts";
import type { LinkLoop } from "./link-loop";
import type { OpenDocument } from "./open-document";
import type { Panes } from "./panes";
import type { ProjectFiles } from "./project-files";
import type { ProjectVersion } from "./project-version";
import type { Projects } from "./projects";
import type { RecentProjects } from "./recent";
import type { SettingsStore } from "./settings";
import type { UnitsDialog } from "./units-dialog";
import type { UnsavedMap } from "./unsaved-map";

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
  /** The chain of title that every view shows. */
  readonly chainState: ChainState;
}

/** The windows and what drives them, each made once, in this order. */
export interface Windows {
  deedmap: ReturnType<typeof DeedMap.create>;
  /** Asks for a new map's units, over the map. */
  unitsCard: ReturnType<typeof UnitsCard.attach>;
  timeline: Timeline;
  chainView: ChainPane;
  titleFlow: TitleFlowWindow;
  docViewer: Viewer;
  windows: WindowManager;
  commands: Commands;
  menus: MenuBar;
}

export interface ChainState {
  /** Null while no chain is open. */
  path: string | null;
  /** The file's time as last read or saved; only ever compared. */
  mtime: unknown;
  writable: boolean;
}
