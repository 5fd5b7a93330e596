import { h, messageOf } from "../../../base";
import { Dialogs } from "../../../frame";
import type { SectionedWindow } from "../../../frame/types";
import { kindOf } from "../../kinds";
import { searchesOf } from "../../searches";
import { fillFinder } from "../find";
import { createPage } from "../page";
import { NOT_APPLIED } from "../page/boxes";
import { forget } from "../page/forget";
import { labelOf, SECTIONS } from "../sections";
import type { SourceDeps, SourceListing, SourcePage, SourcePageHost, SourceRecord, SourceRecords } from "../types";
import { groupsOf, matching } from "./groups";
import { sourceRow } from "./row";
import { titleOf } from "./row-words";

interface Loaded {
  records: SourceRecords;
  rows: SourceListing[];
  byId: Map<string, SourceRecord>;
}

export type Inside = ReturnType<typeof createInside>;

const { group, button } = Dialogs.ui;
const note = (text: string) => h("div", { class: "src-box warn" }, h("p", { text }));

/** What the Sources window shows: its lists, its search, the finder, and one source's page. */
export function createInside(w: SectionedWindow, deps: SourceDeps) {
  const setStatus = w.d.setStatus;
  let loaded: Loaded | null = null;
  let loading: Promise<Loaded> | null = null;
  let page: SourcePage | null = null;
  /** The section that Back goes to. */
  let last = "all";
  /** Each drawing takes the next; one that waited for a load draws only while it is the newest. */
  let drawing = 0;

  function begin(): () => boolean {
    page?.stop();
    page = null;
    setStatus("");
    const mine = ++drawing;
    return () => mine === drawing;
  }

  // The sources

  /** Whoever asks while a load runs waits for that one. */
  function load(): Promise<Loaded> {
    loading ??= read().finally(() => {
      loading = null;
    });
    return loading;
  }

  async function read(): Promise<Loaded> {
    const { api } = deps;
    const records = await api<SourceRecords>("registries").catch(
      (error): SourceRecords => ({ available: false, reason: messageOf(error) }),
    );
    const list = records.available ? await api("sources").catch(() => null) : null;
    const known = records.registries ?? [];
    const older = (record: SourceRecord): SourceListing => ({ ...record, older: true });
    const rows: SourceListing[] = Array.isArray(list?.sources) ? list.sources : known.map(older);
    loaded = { records, rows, byId: new Map(known.map((record) => [record.id, record])) };
    for (const { id } of SECTIONS) {
      const count = id === "all" ? rows.length : rows.filter(({ kind = "registry" }) => kind === id).length;
      w.badge(id, count || null);
    }
    return loaded;
  }

  // The lists

  function showSection(id: string): void {
    const isNewest = begin();
    last = id;
    if (id === "find") showFinder(isNewest);
    else void showList(id, isNewest);
  }

  async function showList(id: string, isNewest: () => boolean): Promise<void> {
    const kind = kindOf(id);
    w.head(kind?.label ?? "All Sources", kind ? searchesOf(id).intro : ALL);
    if (!loaded) {
      w.content.replaceChildren(h("p", { class: "hint", text: "Loading…" }));
      await load();
      if (!isNewest()) return;
    }
    const { records, rows } = loaded!;
    const { available, reason, hosts_applied, hosts_reason } = records;
    if (!available) {
      w.content.replaceChildren(note(reason || "Sources are kept on your firm's Corvane server."));
      return;
    }
    const groups = groupsOf(rows, kind && id);
    const none = kind ? "None yet." : "None yet. Add one here, or find yours under Find Your Registry.";
    w.content.replaceChildren(
      ...(hosts_applied === false ? [note(hosts_reason || NOT_APPLIED)] : []),
      ...(deps.showMerro ? [] : [h("p", { class: "hint src-lead", text: NO_SHOWING })]),
      ...(groups.length ? groups.map(groupOf) : [h("p", { class: "ui-none", text: none })]),
      h(
        "div",
        { class: "src-row src-last" },
        button(`Add ${kind?.add ?? "Source"}`, () => addSource(kind && id), { primary: !!kind }),
      ),
    );
  }

  const groupOf = ({ title, rows }: { title: string; rows: SourceListing[] }): HTMLElement =>
    group(
      title,
      rows.map((row) => sourceRow(tools, row, loaded?.byId.get(row.id))),
    );

  async function search(query: string): Promise<void> {
    const isNewest = begin();
    const asked = query.trim();
    w.head("Search", `Sources that match "${asked}".`);
    if (!loaded) await load();
    if (!isNewest()) return;
    const found = matching(loaded!.rows, asked);
    const none = h("p", { class: "ui-none", text: `No sources match "${asked}".` });
    w.content.replaceChildren(...(found.length ? groupsOf(found).map(groupOf) : [none]));
    const count = found.length === 1 ? "1 source matches." : `${found.length || "No"} sources match.`;
    w.found(count);
  }

  function showFinder(isNewest: () => boolean): void {
    w.head("Find Your Registry", FIND);
    if (!loaded) void load(); // for the sidebar's counts
    const element = h("div", { class: "src-finder" });
    w.content.replaceChildren(element);
    fillFinder(
      element,
      // Its owner may have gone elsewhere while a source was being saved.
      { ...deps, openRegistry: (id) => isNewest() && showSource(id) },
      {
        setStatus: (text, isError) => isNewest() && setStatus(text, isError),
        setBusy: (on) => w.d.setBusy(on),
        close: () => w.d.close(),
      },
    );
  }

  // One source

  function mountPage(): SourcePage {
    begin();
    w.clearSearch();
    w.found("");
    const host: SourcePageHost = {
      body: w.content,
      head: w.head,
      setStatus,
      setBusy: (on) => w.d.setBusy(on),
      setDocked: w.d.setDocked,
      leave: w.d.leave,
      get docked() {
        return w.d.docked;
      },
      back,
      backLabel: `‹ ${(SECTIONS.find(({ id }) => id === last) ?? SECTIONS[0]!).label}`,
    };
    page = createPage(deps, host);
    return page;
  }

  function showSource(id: string): void {
    const row = loaded?.rows.find((one) => one.id === id);
    const kind = row?.kind ?? "registry";
    if (last !== "all") last = kind;
    w.head(row ? titleOf(row) : "Source", row && labelOf(kind));
    const opened = mountPage();
    w.mark(last);
    void opened.openOne(id);
  }

  function addSource(kind?: string): void {
    mountPage().showForm(null, kind);
  }

  function back(): void {
    loaded = null;
    w.show(last);
  }

  const tools = {
    deps,
    setStatus,
    open: showSource,
    switches: new Map<string, (on: boolean) => void>(),
    show({ id, name = "", url = "", kind = "registry", kind_name = "" }: SourceListing): void {
      w.d.close(); // the Browser window is behind this one
      deps.showMerro?.({ id, name, url, kind, kind_name });
    },
    async forget(source: SourceListing): Promise<void> {
      setStatus("");
      try {
        if (!(await forget(deps, { ...source, name: titleOf(source) }))) return;
        loaded = null;
        if (!page) w.show(last); // else the list is read anew on the way back
      } catch (error) {
        setStatus(messageOf(error), true);
      }
    },
  };

  return {
    showSection,
    search,
    /** Reads the sources anew first. */
    async openSource(id: string): Promise<void> {
      const isNewest = begin();
      await load();
      if (isNewest()) showSource(id);
    },
    /** The next list reads the sources anew. */
    drop(): void {
      loaded = null;
    },
    stop: begin,
  };
}

const ALL = "Every site your firm has set up for Merro or shown it, by kind, and what Merro learned of each.";
const FIND =
  "Ready-made directions Merro may already have for the registry of deeds and the tax maps where the land is.";
const NO_SHOWING =
  "Show Merro is in Corvane's desktop app: there you search a site in your own browser while Merro watches, and Merro learns it from that.";
