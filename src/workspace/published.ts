import type { Workspace } from "./types";

/** What host pages, the desktop app and automated checks find on the window as `CorvaneNext`. */
export const published = (ws: Workspace) => ({
  deedmap: ws.map,
  timeline: ws.timeline,
  chainView: ws.chainView,
  titleFlow: ws.titleFlow,
  unitsCard: ws.unitsCard ?? null,
  docViewer: ws.docViewer,
  browser: ws.browser,
  versionHistory: ws.history,
  editMenu: () => ws.editMenu?.editItems() ?? [],
  chainEdit: ws.editors?.chain ?? null,
  annotateEdit: ws.editors?.annotations ?? null,
  setFull: ws.fullScreen.set,
  calibration: ws.calibration,
  link: ws.link,
  windows: ws.manager,
  commands: ws.commands,
  menus: ws.menus,
  projVer: ws.versions,
  layouts: {
    get builtIn() {
      return ws.layouts.names().builtIn;
    },
    mine: () => ws.layouts.names().mine,
    apply: ws.layouts.apply,
  },
  projects: {
    open: ws.projects.choose,
    importFile: ws.files.importFile,
    download: ws.files.download,
    newProject: ws.projects.make,
    store: ws.files.store,
    recent: ws.recent,
    openMap: ws.projects.openMap,
  },
  edition: { merro: ws.edition.MERRO, signIn: ws.edition.MERRO_SIGNIN, viewer: ws.edition.VIEWER },
  reloadChain: ws.chain.reload,
  chainPath: () => ws.chain.path,
  mode: ws.mode,
  jobStop: async (id: string) => ws.console?.jobStop(id),
  get chatBar() {
    return ws.console?.chatBar;
  },
  get chatLiveForChecks() {
    return ws.console?.chatLiveForChecks;
  },
});
