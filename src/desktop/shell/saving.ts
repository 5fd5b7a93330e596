import { basename } from "node:path";
import type { Dialog, DownloadItem } from "electron";

/** Asks where a file is to be saved, and says when it wasn't: by itself the platform does neither. */
export function saveWhereAsked(item: DownloadItem, dialog: Pick<Dialog, "showMessageBox">): void {
  const name = item.getFilename();
  item.setSaveDialogOptions({ title: "Save", defaultPath: name });
  item.once("done", (_, state) => {
    if (state !== "interrupted") return;
    void dialog.showMessageBox({
      type: "error",
      title: "Save",
      message: `${basename(item.getSavePath()) || name} wasn't saved.`,
      detail: "The disk may be full, or the connection was lost. Save it again, or somewhere else.",
      buttons: ["OK"],
      noLink: true,
    });
  });
}
