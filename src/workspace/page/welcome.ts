import { desktopBridge } from "../../base";
import type { Workspace } from "../types";

/** What the view-only edition shows where nothing is open yet; the others have their own words for it. */
export const welcomeOf = ({ edition, commands }: Pick<Workspace, "edition" | "commands">) =>
  edition.VIEWER
    ? {
        title: "Open a Corvane project",
        label: "Open a .corvane file…",
        text: `Open the .corvane file you were sent to see its maps, chain of title and documents, or drop it anywhere on this page. It stays on your computer: the Viewer ${desktopBridge() ? "" : "opens it in this browser and "}doesn't upload it.`,
        run: () => void commands.run("file.open"),
      }
    : null;
