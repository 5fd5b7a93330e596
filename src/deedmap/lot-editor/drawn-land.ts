import { edgeKey } from "../lots/lotmodel";
import type { Editor } from "./editor";
import { edgesOf } from "./records";

/** The corners of the land whose boundary was drawn last, line after line round to its start, and that is no lot yet. */
export function drawnLand({ records, st }: Pick<Editor, "records" | "st">): string[] | undefined {
  const { lines, lots, edges } = records();
  const outlines = new Set(lots.map(({ corners }) => outlineKey(corners.map(({ monument }) => monument.id))));
  const drawn = lines.map(({ line }) => line);
  const stands = (corners: string[]) => edgesOf(corners).every(([from, to]) => edges.has(edgeKey(from, to)));
  for (let last = drawn.length - 1; last >= 2; last--) {
    const described = st.lands.get(drawn[last]!.id);
    if (described && stands(described) && !outlines.has(outlineKey(described))) return described;
    const corners = [drawn[last]!.from];
    let at = last - 1;
    while (at >= 0 && drawn[at]!.to === corners.at(-1) && corners.at(-1) !== drawn[last]!.to)
      corners.push(drawn[at--]!.from);
    const isClosed = corners.length >= 3 && corners.at(-1) === drawn[last]!.to;
    if (isClosed && !outlines.has(outlineKey(corners))) return corners.reverse();
  }
}

/** The same wherever it starts, and whichever way it runs. */
const outlineKey = (corners: readonly string[]) =>
  edgesOf(corners)
    .map(([from, to]) => edgeKey(from, to))
    .sort()
    .join("\n");
