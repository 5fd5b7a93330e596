/** Each revision of the chain, kept beside its file: what going back to one reads. */
import type { ChainDoc } from "../../chain/types";
import type { Api } from "../../store/types";

export interface HistoryCopies {
  /** Once for each revision. Without its copy a change still stands, so a failed one says nothing. */
  write(chain: string, doc: ChainDoc): Promise<void>;
  /** Another's change may have used a revision's number again. */
  forget(): void;
}

const routeOf = (chain: string, rev: number) => `file?path=${encodeURIComponent(`${chain}.history/${rev}.chain`)}`;

/** A chain that came from elsewhere may hold any text as its revision, and none of it may name a file. */
const isRevision = (rev: unknown): rev is number => Number.isSafeInteger(rev) && (rev as number) >= 0;

export async function readRevision(api: Api, chain: string, rev: unknown): Promise<unknown> {
  if (!isRevision(rev)) throw new Error("A revision is a whole number.");
  return (await api(routeOf(chain, rev))).json();
}

export function createHistoryCopies(api: Api): HistoryCopies {
  let written = new Set<string>();

  return {
    async write(chain, doc) {
      const { rev } = doc;
      if (!rev || !isRevision(rev)) return;
      const route = routeOf(chain, rev);
      const kept = written; // forgotten meanwhile, it is written again next time
      if (kept.has(route)) return;
      const body = new Blob([`${JSON.stringify(doc)}\n`], { type: "application/json" });
      try {
        await api(route, { method: "PUT", body });
        kept.add(route);
      } catch {
        // The next save tries again.
      }
    },
    forget() {
      written = new Set();
    },
  };
}
