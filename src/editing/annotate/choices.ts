import { Chain, deedCalled, referenceOf } from "../../chain";
import type { ChainGraph } from "../../chain/types";
import type { AnnotateEditDeps } from "../types";
import type { TargetKind } from "./annotation";

/** What words can name: its id, and how a list calls it. */
export interface Choice {
  id: string;
  label: string;
}

type Sources = Pick<AnnotateEditDeps, "deedmap" | "current">;

export function choicesFor(kind: TargetKind, { deedmap, current }: Sources): Choice[] {
  const { graph } = current();
  if (kind === "name") return graph ? instruments(graph) : [];
  const { monuments, lines, lots } = deedmap.lotFeatures?.() ?? { monuments: [], lines: [], lots: [] };
  if (kind === "monument") return monuments.map(named);
  if (kind === "line") return lines.map(named);
  // The chain's lots, drawn or not, and after them those that are only drawn.
  const choices = new Map((graph?.order ?? []).map((id) => [id, graph!.lines.get(id)!.name]));
  for (const { id, name } of lots) if (!choices.has(id)) choices.set(id, name);
  const all = [...choices].map(([id, name]) => ({ id, name }));
  const titles = Chain.lotTitles(all);
  return all.map(({ id }, at) => ({ id, label: titles[at]! }));
}

const named = ({ id, name }: { id: string; name: string }): Choice => ({
  id,
  label: name === id ? name : `${name} (${id})`,
});

/** The newest first. Two deeds of one day between the same people are told by where they were recorded. */
function instruments({ events }: ChainGraph): Choice[] {
  const byDate = [...events.values()].sort((one, other) => other.key - one.key);
  return byDate.map(({ id, src }) => {
    const parties = `${src.grantor || "?"} to ${src.grantee || "?"}`;
    return { id, label: [deedCalled(src), parties, referenceOf(src)].filter(Boolean).join(" · ") };
  });
}
