import { MerroChat } from "../../../../agent/replies";
import type { InstrumentFacts, ProjectIndex } from "../../../../agent/types";
import { isRecord, listOf, recordOf } from "../../../../base";
import type { ChainGraph } from "../../../../chain/types";
import type { ConsoleHost } from "../../types";

export type Features = ReturnType<ConsoleHost["map"]["lotFeatures"]>;

/** The open project's things that a reply can name or link to. */
export function projectIndex(graph: ChainGraph | null, { monuments, lines, lots }: Features): ProjectIndex {
  const named = new Map<string, { name: string; flow: boolean; map: boolean }>();
  for (const { id, name } of graph?.lines.values() ?? []) named.set(id, { name, flow: true, map: false });
  for (const { id, name } of lots) named.set(id, { ...(named.get(id) ?? { name, flow: false }), map: true });
  const records = [...(graph?.events.values() ?? [])].map(({ src }) => src as Record<string, unknown>);
  const deeds = records.map(({ id, instrument }) => {
    const { book, page } = recordOf(instrument) as { book?: string; page?: string };
    return { id: String(id), book, page };
  });
  const known = graph && MerroChat.known(records.map(factsOf), records.flatMap(textsOf));
  return { lots: named, monuments, lines, deeds, known };
}

function factsOf(src: Record<string, unknown>): InstrumentFacts {
  const instrument = recordOf(src.instrument);
  const { book, page, number } = instrument;
  const { date, grantor, grantee } = src;
  const either = (field: string) => src[field] || instrument[field];
  const [docket, recorded, signed] = ["docket", "recorded", "signed"].map(either);
  return { book, page, number, docket, date, recorded, signed, grantor, grantee } as InstrumentFacts;
}

/** Every text of an instrument's own, in which a date or a book and page may stand. */
function textsOf({ description, notes, grantor_note, name, sources, documents }: Record<string, unknown>): string[] {
  const attached = listOf(documents).filter(isRecord);
  const quotes = attached.flatMap(({ annotations }) => listOf(annotations).map((one) => recordOf(one).quote));
  const all = [
    description,
    notes,
    grantor_note,
    name,
    ...[sources].flat(),
    ...attached.map(({ label }) => label),
    ...quotes,
  ];
  return all.filter((text): text is string => typeof text === "string");
}
