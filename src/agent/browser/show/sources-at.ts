import type { ApiJSON } from "../../../store/types";
import type { Learned } from "../../sources/types";

/** One of the firm's sources on a site. */
export interface SiteSource {
  id: string;
  name: string;
  kind?: string;
  kind_name?: string;
  url?: string;
  state?: string;
  county?: string;
  towns?: string | string[];
  learned?: Learned | null;
}

export interface SiteSources {
  sources: SiteSource[];
  /** The server knows registries of deeds alone. */
  isOlder: boolean;
}

export async function sourcesAt(apiJSON: ApiJSON, host: string): Promise<SiteSources> {
  const site = encodeURIComponent(host);
  const answer = await apiJSON(`sources?site=${site}`).catch(() => null);
  if (Array.isArray(answer?.sources)) return { sources: answer.sources, isOlder: false };
  const { registry, learned } = (await apiJSON(`registry/demonstrations?site=${site}`)) ?? {};
  return { sources: registry ? [{ ...registry, kind: "registry", kind_name: "", learned }] : [], isOlder: true };
}
