import type { Annotation, ChainDoc } from "../chain/types";

/** A chain of one lot: each instrument as "id date", with its documents' marked words as lists of `words(…)`. */
export function deeds(instruments: Record<string, Annotation[][]>): ChainDoc {
  const events = Object.entries(instruments).map(([name, documents]) => {
    const [id, date] = name.split(" ") as [string, string];
    const files = documents.map((annotations, at) => ({ path: `${id}-${at}.pdf`, pages: 1, annotations }));
    return { id, line: "L1", date, kind: "deed", grantor: "A", grantee: "B", documents: files };
  });
  return { chain: "0.4", title: "Howe Farm", lines: [{ id: "L1", name: "1" }], events };
}

export const words = (id: string, kind: string, ...ids: string[]): Annotation => ({
  id,
  page: 1,
  quote: "words",
  target: { kind, ids },
});
