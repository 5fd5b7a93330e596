import type { ChainPane } from "../../views/types";
import type { ProjectVersion } from "../types";

/** What the open window holds. */
export interface HistoryState {
  /** The project's folder. */
  dir: string;
  title: string;
  /** All that came so far, by their numbers. */
  versions: ProjectVersion[];
  byN: Map<number, ProjectVersion>;
  /** The newest version's number; 0 until it is known. */
  head: number;
  /** Where the next page begins; undefined before the first one, null when there is none. */
  next: number | null | undefined;
  loading: boolean;
  /** The name that the server has for this user. */
  you: string;
  /** The open blocks of a job's versions. */
  expanded: Set<string>;
  /** Where the keyboard is; null on a block. */
  focusN: number | null;
  /** The version that is shown below the strip, and its drawing. */
  openN: number | null;
  chain: ChainPane | null;
}

export const stateOf = ({ dir, title }: Pick<HistoryState, "dir" | "title">): HistoryState => ({
  dir,
  title,
  ...withoutVersions(),
  loading: false,
  you: "",
  expanded: new Set(),
  focusN: null,
});

export const withoutVersions = () => ({
  versions: [],
  byN: new Map(),
  head: 0,
  next: undefined,
  openN: null,
  chain: null,
});
