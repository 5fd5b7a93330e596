import { Dialogs } from "../../frame";
import type { Workspace } from "../types";
import type { RecentProject } from "./recent";

type Needs = Pick<Workspace, "settings" | "console">;

/** For a project on this device, in a page that works with the agent's. */
export async function offerElsewhere(
  { settings, console: agent }: Needs,
  { map, title }: RecentProject,
): Promise<void> {
  const choice = await Dialogs.choose({
    title: "Open Project",
    body: `"${title}" is on this device, not with Merro.`,
    choices: [
      { label: "Cancel", value: null },
      { label: "Open on This Device", value: "open" },
      { label: "Send to Merro", value: "send", primary: true },
    ],
  });
  if (choice === "send") await agent?.sendToMerro(map);
  if (choice !== "open") return;
  settings.set("openAfter", map); // the page that opens next reads it
  if (!(await agent?.merroPlace(false))) settings.set("openAfter", "");
}
