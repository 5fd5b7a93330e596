import { Dialogs } from "../../frame";
import type { Workspace } from "../types";

/** Asks which lot the project is about: every exception in its deeds is settled for that one. */
export async function chooseTarget({ chain, toast, editors }: Pick<Workspace, "chain" | "toast" | "editors">) {
  const { doc: saw, path } = chain;
  if (!saw) {
    toast("Open a project first.", true);
    return;
  }
  const now = typeof saw.target === "string" ? saw.target : "";
  const target = await Dialogs.prompt({
    title: "Target lot",
    label: "The lot this project is about, as the job names it (its map and lot, or address)",
    value: now,
    maxLength: 120,
    ok: "Set",
  });
  if (!target || target === now) return;
  await editors?.chain.run("target", { target }, { label: `Target lot: ${target}`, saw, path });
}
