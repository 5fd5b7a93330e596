import type { Workspace } from "./context";

/** What host pages, the desktop app and automated checks find on the window as `CorvaneNext`. */
export const published = (ws: Workspace) => ({
  deedmap: ws.deedmap,
  timeline: ws.timeline,
  chainView: ws.chainView,
  titleFlow: ws.titleFlow,
  unitsCard: ws.unitsCard,
  docViewer: ws.docViewer,
  setFull: ws.setFull,
  link: ws.link,
  windows: ws.windows,
  commands: ws.commands,
  menus: ws.menus,
  projVer: ws.projVer,
  layouts: {
    get builtIn() {
      return ws.layoutNames().builtIn;
    },
    mine: () => ws.layoutNames().mine,
    apply: ws.applyLayout,
  },
  projects: {
    open: ws.openProjectDialog,
    importFile: ws.importFile,
    download: ws.downloadProject,
    newProject: ws.newProject,
    store: ws.projectStore,
    recent: ws.recent,
    openMap: ws.openMap,
  },
  edition: { merro: ws.edition.MERRO, signIn: ws.edition.MERRO_SIGNIN, viewer: ws.edition.VIEWER },
  reloadChain: async () => {
    if (ws.chain.path) await ws.loadChain(ws.chain.path);
  },
  chainPath: () => ws.chain.path,
  mode: {
    get edit() {
      return ws.editOn;
    },
    set: ws.setEditMode,
  },
});
