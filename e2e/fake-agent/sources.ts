/*
 * Keeps sources in memory and answers the routes that list, add, change and delete them. A route
 * made with `on` finds its source by the id in the query and answers 404 without one; its changes
 * go through `Sources.change`, which writes into the kept object, so the next read shows them.
 * `ended`, `shown` and `used` change the same map from the agent's side, after a reply, a
 * demonstration or a job.
 */
import type { SourceListing, SourceRecord } from "../../src/agent/types";
import { STARTER_FOLDER } from "../../src/store/starter";
import { Answer, type Route } from "./agent";
import { now } from "./beats";

/**
 * Fields of the listing that are kept on the record itself, so that the routes can send a kept
 * source as it stands.
 */
type Extra = Pick<SourceListing, "shown_at" | "created_at" | "demonstrations" | "runs" | "turn_pages">;
type Source = SourceRecord & Extra;

/** The firm's sources, as its server keeps them, and how the agent gets on with each. */
export class Sources {
  /**
   * The lists are sent in the order of this map. Adding an id that is there already replaces the
   * source but keeps its place.
   */
  readonly all = new Map<string, Source>();
  private added = 0;

  /**
   * The counter moves only when no id is given: the first such source is "r-00000001".
   */
  add(fields: Partial<Source>): Source {
    const id = fields.id ?? `r-${String(++this.added).padStart(8, "0")}`;
    const proposed = URL.canParse(fields.url ?? "") ? [new URL(fields.url!).hostname] : [];
    // `fields` follows the defaults and so may replace `hosts` whole. `id` comes last, since an
    // `id: undefined` in `fields` would otherwise wipe out the number just given.
    const source: Source = {
      name: "",
      kind: "registry",
      status: "directions",
      hosts: { proposed, allowed: [] },
      created_at: now(),
      turn_pages: false,
      ...fields,
      id,
    };
    this.all.set(id, source);
    return source;
  }

  /**
   * Merges one level deep: a new `hosts` or `runs` replaces the old one entirely, so callers pass
   * the parts they want to keep. An unknown id stores nothing and gives the 404, which the methods
   * below drop.
   */
  change(id: string, fields: Partial<Source>): Source | Answer {
    const source = this.all.get(id);
    return source ? Object.assign(source, fields) : gone();
  }

  /** A reply of the agent's ended that was to learn a source, or to test what it knows of one. */
  ended(task: string, id: string): void {
    const source = this.all.get(id);
    if (!source) return;
    const found = { ...FOUND, _mtime: Date.now() };
    // A blind test makes the source ready, and the next line then returns. Tasks other than these
    // two change nothing.
    if (task === "registries.blind") this.change(id, { status: "ready", blind: found });
    if (task !== "registries.learn") return;
    const isDeeds = source.kind === "registry";
    // A registry must still be checked by the owner and gets a test to look at; other kinds are
    // ready at once. Spreading `false` adds no key, so their `test` stays as it was.
    this.change(id, { status: isDeeds ? "check" : "ready", has_playbook: true, ...(isDeeds && { test: found }) });
  }

  /** The owner showed the agent a search there, and it made this of it. */
  shown(id: string, learned: SourceRecord["learned"]): void {
    // An unknown id counts from 0 here, but `change` then stores nothing.
    const { demonstrations = 0 } = this.all.get(id) ?? {};
    this.change(id, { learned: { at: now(), ...learned }, shown_at: now(), demonstrations: demonstrations + 1 });
  }

  /** A job used it. */
  used(id: string, ok: boolean, why?: string): void {
    const { runs } = this.all.get(id) ?? {};
    // Newest first. Both counts are taken from this list: a failure after one success gives
    // `count` 2 and `ok` 1.
    const recent = [{ at: now(), ok, why }, ...(runs?.recent ?? [])];
    this.change(id, { runs: { count: recent.length, ok: recent.filter((run) => run.ok).length, recent } });
  }
}

/**
 * The one find that every test reports. source-states.ts puts this very object into several
 * records, while `ended` copies it to add a time, so it must not be changed in place.
 */
export const FOUND = {
  summary: "A warranty deed, found by its book and page.",
  book: "1519",
  page: "222",
  kind: "Warranty deed",
  recorded: "May 4, 1984",
  pages: 2,
  parties: { grantors: ["Nora Quist"], grantees: ["Amos Howe", "Lydia Howe"] },
  file: `${STARTER_FOLDER}/EXAMPLETAXMAP.pdf`,
};

const gone = () => new Answer(404, { error: "This source isn't kept here any more." });

/** A route on one source, named by its id. */
const on =
  (change: (sources: Sources, source: Source, json: Record<string, never>) => unknown): Route =>
  ({ sources }, { query, json }) => {
    // A request without a body gets an empty object, so that the handlers can take fields out of
    // it. Its values are typed `never`, which fits whatever field they are put into.
    const source = sources.all.get(query.get("id") ?? "");
    return source ? change(sources, source, json ?? {}) : gone();
  };

/**
 * Keyed by method and path. A registry goes from "directions" by `allow` to "learning", by `ended`
 * to "check", by a good `check` to "blind", and by `ended` again to "ready"; a bad `check` sends
 * it back to "learning" with the note. `setup` makes its id from the kind, so setting up the same
 * kind twice replaces the first.
 */
export const SOURCE_ROUTES: Readonly<Record<string, Route>> = {
  "GET registries": ({ sources }) => ({
    available: true,
    hosts_applied: true,
    registries: [...sources.all.values()],
    known_sites: [
      { host: "land.stonewick.example", path: "", words: "This site asks each visitor to prove they're a person." },
    ],
  }),
  "GET sources": ({ sources }) => ({ sources: [...sources.all.values()] }),
  "GET localization": () => ({ available: true, playbooks: ["xa-millbrook-clerk"] }),

  "POST registries": ({ sources }, { json }) => sources.add(json),
  "GET registry": on((_, source) => source),
  "PUT registry": on((sources, { id }, json) => sources.change(id, json)),
  "DELETE registry": on((sources, { id }) => sources.all.delete(id)),
  "POST registry/allow": on((sources, { id, status, hosts }, { hosts: allowed }) =>
    sources.change(id, {
      hosts: { ...hosts, allowed, allowed_at: now() },
      status: status === "directions" || status === "blocked" ? "learning" : status,
    }),
  ),
  "POST registry/probe": on((sources, { id, hosts }) => {
    // Each allowed host answers as reachable. With none allowed the probe is kept with no hosts,
    // in place of an earlier one.
    const answers = (hosts?.allowed ?? []).map((host) => [host, { state: "reachable", words: "It answers." }]);
    return sources.change(id, { probe: { hosts: Object.fromEntries(answers) } });
  }),
  "POST registry/account": on((sources, { id }, { username }) =>
    sources.change(id, { account: { saved: true, username } }),
  ),
  "DELETE registry/account": on((sources, { id }) => sources.change(id, { account: { saved: false } })),
  "POST registry/check": on((sources, { id }, { ok, note }) =>
    sources.change(id, ok ? { status: "blind" } : { status: "learning", notes: [`You said: ${note}`] }),
  ),
  "POST registry/pages": on((sources, { id }, { on: turn_pages }) => sources.change(id, { turn_pages })),
  "GET registry/message": (_, { query }) => ({
    message: `${query.get("for") === "blind" ? "Test what you know of" : "Learn"} the source ${query.get("id")}.`,
  }),
  "POST registry/setup": ({ sources }, { json }) => sources.add({ ...json, id: `${json.kind}-1` }),
};
