import type { Learned } from "../../sources/types";
import type { Core } from "../core";
import { type SiteSource, sourcesAt } from "./sources-at";

const LEARNING_MS = 15_000;
const KNOWN_MS = 60_000;
const REDRAW_MS = 5000;

interface Entry {
  at: number;
  isAsking: boolean;
  isAnswered: boolean;
  source: SiteSource | null;
}

/** What the agent made of each site that it was shown, asked about now and then while a tab on it is in front. */
export function createLearned(core: Core, isAsking: () => boolean) {
  const { deps } = core;
  const sites = new Map<string, Entry>();

  const isQuiet = () => !!core.frontTab() && !core.frontTab()?.demo;
  if (deps.device?.demo) setInterval(redraw, REDRAW_MS);

  function redraw(): void {
    if (isQuiet() && !isAsking() && core.isShowing()) core.render();
  }

  async function ask(host: string, entry: Entry): Promise<void> {
    Object.assign(entry, { at: Date.now(), isAsking: true });
    const { sources } = await sourcesAt(deps.apiJSON, host).catch(() => ({ sources: [] }));
    Object.assign(entry, { at: Date.now(), isAsking: false, isAnswered: true, source: newest(sources) });
    if (sites.get(host) === entry && isQuiet() && core.frontTab()?.site === host) core.render();
  }

  return {
    of(host: string): { learned: Learned | null; kind: string } | null {
      if (!host || !deps.device?.demo) return null;
      const entry = sites.get(host) ?? { at: 0, isAsking: false, isAnswered: false, source: null };
      sites.set(host, entry);
      const lasts = entry.source?.learned?.state === "learning" ? LEARNING_MS : KNOWN_MS;
      if (!entry.isAsking && Date.now() - entry.at > lasts) void ask(host, entry);
      if (!entry.isAnswered) return null;
      return { learned: entry.source?.learned ?? null, kind: entry.source?.kind ?? "registry" };
    },
    forget: (host: string) => void sites.delete(host),
  };
}

function newest(sources: readonly SiteSource[]): SiteSource | null {
  const shown = sources.filter(({ learned }) => learned?.state && learned.state !== "none");
  return shown.sort((a, b) => (b.learned?.at ?? 0) - (a.learned?.at ?? 0))[0] ?? null;
}
