import { Dialogs } from "../../../frame";
import type { SourceDeps } from "../types";
import { routeOf } from "./tools";

const LOSES =
  "Merro stops using it. Corvane forgets what you showed Merro there, what Merro learned from it, its runs and its saved account, and its websites come off Merro's list unless another source needs them. This can't be undone.";

/** Whether the owner had the source forgotten. A request that fails throws. */
export async function forget(
  { api, toast }: Pick<SourceDeps, "api"> & Partial<Pick<SourceDeps, "toast">>,
  source: { id: string; name?: string },
): Promise<boolean> {
  const { name = "" } = source;
  const sure = await Dialogs.choose({
    title: `Forget ${name}?`,
    body: LOSES,
    choices: [
      { label: "Cancel", value: false },
      { label: "Forget", value: true, primary: true },
    ],
  });
  if (!sure) return false;
  await api(routeOf("registry", source), { method: "DELETE" });
  toast?.(`Forgot ${name}.`);
  return true;
}
