import { bytesText, desktopBridge } from "../../../base";
import { isSure } from "../../../frame";
import type { ButtonContext, SettingsRow } from "../../../frame/types";
import type { ConsoleHost, KeptSpace } from "../types";

const FOLDER = "Documents › Corvane";

/** The documents of the agent's projects that the desktop app keeps on this device: how much, where, and no more. */
export function createKeptDocuments({ settings }: Pick<ConsoleHost, "settings">) {
  let space: KeptSpace | null = null;
  const folder = () => space?.place || FOLDER;
  const hasAny = () => !!space?.bytes;

  async function read(): Promise<void> {
    const size = await desktopBridge()
      ?.keptDocumentsSize?.()
      .catch(() => null);
    space = size && Number.isFinite(size.bytes) ? spaceOf(size) : null;
    settings.refresh();
  }

  function words(): string {
    if (!space) return "Merro's documents kept on this device: counting…";
    const size = hasAny() ? bytesText(space.bytes) : "none yet";
    return space.visible
      ? `Merro's documents are kept in ${folder()} on this device (${size}), so you can open them with or without Corvane. If your Documents folder is synced to the cloud, they sync with it.`
      : `Merro's documents are kept inside Corvane on this device (${size}), so they open while Merro's server is asleep.`;
  }

  async function show({ status }: ButtonContext): Promise<void> {
    const answer = await desktopBridge()
      ?.showKeptDocuments?.()
      .catch(() => null);
    if (answer?.ok) status("");
    else status("Corvane couldn't open the folder just now.", true);
    await read();
  }

  async function remove({ busy, status }: ButtonContext): Promise<void> {
    const size = hasAny() ? ` (${bytesText(space!.bytes)})` : "";
    const files = space?.visible
      ? `, the files in ${folder()} included. A file there that you changed or added stays. They`
      : ". They";
    const body = `The copies of Merro's documents Corvane downloaded${size} are removed from this device${files} download again the next time Merro's server is awake.`;
    if (!(await isSure("Remove downloaded documents?", body, "Remove"))) return;
    busy(true, "Removing…");
    const answer = await desktopBridge()
      ?.removeKeptDocuments?.()
      .catch(() => null);
    busy(false);
    await read();
    if (Number.isFinite(answer?.freed)) status(`Removed. ${bytesText(answer!.freed)} freed.`);
    else status("Corvane couldn't remove them just now. Try again in a moment.", true);
  }

  const row: SettingsRow = {
    id: "keptDocuments",
    title: "Merro's documents",
    scope: "device",
    keywords: ["downloaded", "space", "storage", "disk", "offline", "asleep", "folder", "explorer", "finder"],
    desc: words,
    buttons: [
      { label: "Show Documents Folder", hidden: () => !space?.visible, run: show },
      { label: "Remove Downloaded Documents", enabled: hasAny, run: remove },
    ],
  };

  return {
    read,
    row,
    get space() {
      return space;
    },
  };
}

/** The app may be older or newer than this page. */
const spaceOf = ({ bytes, count, visible, place }: KeptSpace): KeptSpace => ({
  bytes,
  count: Number.isFinite(count) ? count : 0,
  visible: visible === true,
  place: typeof place === "string" ? place : "",
});
