import type { MapLayer } from "../../types";

/** What the agent is asked, on one line. */
export function merroTask(
  { id, name }: MapLayer,
  map: string,
  { size, turn }: { size: boolean; turn: boolean },
): string {
  const what = [size && "Size", turn && "turn"].filter(Boolean).join(" and ").replace(/^t/, "T");
  const sheet = (name || id).replace(/\s+/g, " ").trim();
  const unsure = size && turn ? "its scale or north" : size ? "its scale" : "its north";
  const sentences = [
    `${what} the tax map sheet "${sheet}" (layer ${id}) on the map ${map} with the sheet-size-rotation skill.`,
    size
      ? "Size it with whichever method the sheet allows: its scale bar, its written scale (Unit-to-Unit), or two points matched to the lots."
      : "Leave its size as it is.",
    turn
      ? "Turn it so north is up: read its north arrow, or use a stated bearing (Degree Offset)."
      : "Leave its rotation as it is.",
    `If ${unsure} can't be determined precisely, set it roughly against the lots and roads, and mark the sheet as ambiguous with a short note saying why.`,
    `The user asked for this here, so if sheet says the sheet was set by hand, run it again with --replace-hand "the user asked Merro to ${what.toLowerCase()} it in Scale & Orientation".`,
    "Change nothing else in the map (lots tied to the sheet move with it by themselves).",
  ];
  return sentences.join(" ");
}
