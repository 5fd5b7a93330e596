import type { LotHit, MapLayer } from "../../types";
import { isReference } from "../lotmodel";

/** Where a reference layer's point or line comes from, in place of what deeds say; null for the job's own. */
export function referenceNote(layer: MapLayer | null, { kind, id }: LotHit): string | null {
  if (!layer || !isReference(layer)) return null;
  const source = kind === "monument" && layer.monuments?.findLast((monument) => monument?.id === id)?.source;
  if (layer.source === "gis") {
    const from = source ? ` (${source})` : "";
    return `From the town or county GIS parcel layer${from}: a guide drawn from deeds and tax maps, not a survey.`;
  }
  if (layer.source === "ngs") return `Survey control mark${source ? `: ${source}` : ""}, at its published position.`;
  return `From ${source || layer.name || "a point file"}.`;
}
