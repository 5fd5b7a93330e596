import { counted } from "../../base";
import { Dialogs } from "../../frame";
import type { Workspace } from "../types";

/** Reset speaks of no projects, and without a server they go with the rest. */
export async function mayDeleteProjects(projects: Workspace["projects"]): Promise<boolean> {
  const here = await projects.list().catch(() => null); // a store that can't be read may hold some
  if (here?.length === 0) return true;
  const those = here ? counted(here.length, "project") : "every project";
  const answer = await Dialogs.choose({
    title: "Delete your projects too?",
    body: `Reset deletes ${those} in this browser for good. To keep one, open it and choose File › Download first.`,
    choices: [
      { label: "Cancel", value: false },
      { label: "Delete and Reset", value: true, primary: true },
    ],
    waitsForChoice: true,
  });
  return !!answer;
}
