/** Each revision of the chain, kept beside its file: what going back to one reads. */
import { listOf, recordOf } from "../../base";
import type { ChainDoc } from "../../chain/types";
import type { Api } from "../../store/types";
import { sameValue } from "../differences/same-value";
import { jsonOf } from "./json-of";

export interface HistoryCopies {
  /**
   * Once for each revision: what one change made, the next is made on. Without its copy a change still stands, so a failed
   * one says nothing. `text` is the chain as JSON, where it is written already.
   */
  write(chain: string, doc: ChainDoc, text?: Blob): Promise<void>;
  /** Another's change may have used a revision's number again. */
  forget(): void;
}

const routeOf = (chain: string, rev: number) => `file?path=${encodeURIComponent(`${chain}.history/${rev}.chain`)}`;

/** A chain that came from elsewhere may hold any text as its revision, and none of it may name a file. */
const isRevision = (rev: unknown): rev is number => Number.isSafeInteger(rev) && (rev as number) >= 0;

/** What the open chain held at one of its revisions. */
export async function readRevision(api: Api, chain: string, doc: ChainDoc, rev: unknown): Promise<ChainDoc> {
  if (!isRevision(rev)) throw new Error("A revision is a whole number.");
  const copy: ChainDoc = await (await api(routeOf(chain, rev))).json();
  if (!sameValue(logged(copy, rev), logged(doc, rev))) throw new Error(SET_ASIDE);
  return copy;
}

/** What the chain's log says of a revision. Its number alone may have been another's before. */
const logged = (doc: unknown, rev: number) =>
  listOf(recordOf(doc).revisions)
    .map(recordOf)
    .find((revision) => revision.rev === rev);

/** Once a project has gone back to an old version, its revisions' numbers come round again. */
const SET_ASIDE = "The copy kept under that number is of other work, which was set aside since. Nothing was changed.";

export function createHistoryCopies(api: Api): HistoryCopies {
  /** Which one was written last. Older ones don't count: once a chain went back to a version, their numbers come again. */
  let newest: { copy?: unknown } = {};

  return {
    async write(chain, doc, text) {
      const { rev = 0 } = doc;
      const route = routeOf(chain, rev);
      const copy = [route, logged(doc, rev)];
      if (sameValue(newest.copy, copy)) return;
      const mine: typeof newest = {};
      newest = mine; // forgotten meanwhile, it is written again next time
      if (!rev || !isRevision(rev)) return;
      const body = new Blob([text ?? (await jsonOf(doc)), "\n"], { type: "application/json" });
      try {
        // Only where its chain still is: a copy that comes late must not make a deleted project's folder anew.
        const beside = `&beside=${encodeURIComponent(chain)}`;
        await (await api(route + beside, { method: "PUT", body })).text(); // an answer left unread stays in the tab's memory
        mine.copy = copy;
      } catch {
        // The next save tries again.
      }
    },
    forget() {
      newest = {};
    },
  };
}
