import { MerroBrowser } from "../../agent";
import type { BrowserHandle, DeviceTabs } from "../../agent/types";
import { desktopBridge } from "../../base";
import type { Demonstrated, SavedSource } from "../console/types";
import type { Ground } from "../ground";
import type { OptionalWindowRow } from "./row";

const POP_UP = "popup,width=1320,height=920";

/** The agent's own browser, and in the desktop app the owner's beside it. */
export const browser: OptionalWindowRow<BrowserHandle> = {
  id: "web",
  title: "Browser",
  home: { startClosed: true, onDemand: true },
  exists: ({ BROWSER }) => BROWSER,
  create({ el, storage, connection, edition, toast, later }) {
    const agent = () => later().console;

    function popOut(): void {
      if (!open("browser.html", "corvane-browser", POP_UP))
        toast("Your browser blocked the new window. Allow pop-ups for this site, then press Pop Out again.", true);
    }

    return MerroBrowser.attach({
      el,
      api: storage.api,
      apiJSON: storage.apiJSON,
      toast,
      isOpen: () => later().manager.isOpen("web"),
      open: () => later().manager.open("web"),
      openDoc(name, bytes) {
        const file = new File([bytes], name, { type: bytes.type });
        void later().picker.openOutside([file], "Downloaded by Merro's browser");
      },
      popOut: edition.DESKTOP ? null : popOut,
      onPlace: (source, setup) => agent()?.placed(source as SavedSource, setup),
      noScreen: connection.viaShell,
      device: deviceTabs(connection),
      worksNow: async ({ job, ...source }) => !!(await agent()?.retrySource(job, source)),
      onDemonstrated: (shown) => agent()?.learnFromDemo(shown as Demonstrated),
    });
  },
};

/** Only where the desktop app reaches the agent, and has a browser of its own. */
function deviceTabs({ viaShell }: Pick<Ground["connection"], "viaShell">): DeviceTabs | null {
  const bridge = desktopBridge();
  if (!viaShell || !bridge?.webOpen) return null;
  return {
    open: bridge.webOpen,
    place: bridge.webPlace,
    go: bridge.webGo,
    close: bridge.webClose,
    record: bridge.webRecord,
    teach: bridge.webTeach,
    handOver: bridge.webHandOver,
    takeOver: bridge.webTakeOver,
    on: bridge.onWeb,
    demo: bridge.webDemo ?? null,
    deed: bridge.webDeed,
    demoStop: bridge.webDemoStop,
  };
}
