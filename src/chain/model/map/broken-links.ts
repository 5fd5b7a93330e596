/** Deeds' words whose feature the map has lost. */
import type { BrokenLink, ChainDoc, MapDoc, MapFeatureIds } from "../../types";
import { records, textOf } from "../text";
import { targetedWords } from "./annotations";
import { lotLayers } from "./lot-layers";

/** The layers of monuments, boundary lines and lots. */
export function mapFeatureIds(deedmap: MapDoc | null | undefined): MapFeatureIds {
  const layers = lotLayers(deedmap);
  // `features` names the list in a layer and `id` the field that identifies an entry, which for
  // lots is `line`. Entries without one give an empty text and are filtered out, or an empty id
  // would count as drawn.
  const idsOf = (features: string, id: string) =>
    new Set(layers.flatMap((layer) => records(layer[features]).map((feature) => textOf(feature[id]))).filter(Boolean));
  return { monument: idsOf("monuments", "id"), line: idsOf("lines", "id"), parcel: idsOf("lots", "line") };
}

/** Words that name what the map no longer has. */
export function brokenLinks(doc: ChainDoc, deedmap: MapDoc | null | undefined): BrokenLink[] {
  // Keyed by unknown so that a kind can be looked up just as the file has it.
  const features = new Map<unknown, Set<string>>(Object.entries(mapFeatureIds(deedmap)));
  return records(doc.events).flatMap((event) =>
    targetedWords(event.documents).flatMap(({ document, annotation, target }) => {
      const known = features.get(target.kind);
      // A kind without a set, such as "name", can't be broken. For a line with ids l1 and l9 on a
      // map that has l1, only l9 is left.
      const gone = known ? target.ids.filter((id) => !known.has(id)) : [];
      const [deed, own, kind] = [textOf(event.id), textOf(annotation.id), textOf(target.kind)];
      return gone.map((id) => ({ event: deed, document, annotation: own, kind, id }));
    }),
  );
}
