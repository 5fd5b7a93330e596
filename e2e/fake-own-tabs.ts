/**
 * Runs in the page after `fakeDesktop`, before the page's own code: the owner's own browser tabs, which show nothing. What
 * the page asked for is listed in `window.askedOfTabs`; `window.tellTab` changes a tab's state as the app would.
 */
export function fakeOwnTabs(): void {
  type Tab = Record<string, unknown>;
  const tabs = new Map<string, Tab>();
  const asked: unknown[][] = [];
  // Does nothing until the page calls `onWeb`, so a tab can change before anybody listens.
  let hear = (_: Tab): void => {};

  // What `more` leaves out stays as it was, and `id` comes last so that `more` can't rename the
  // tab. An unknown id makes a new tab. The listener gets the whole tab, not the change alone.
  function tell(id: string, more: Tab): boolean {
    const tab = { ...tabs.get(id), ...more, id };
    tabs.set(id, tab);
    hear(tab);
    return true;
  }
  function open(url: string, { link = "", record = true } = {}) {
    // A closed tab stays in the map, so its number isn't given out again.
    const id = `d-${tabs.size + 1}`;
    const { hostname: site } = new URL(url);
    const page = { url, site, title: "Search the land records", loading: false, trail: [url], status: 200 };
    tell(id, { ...page, link, recording: record, steps: 3, full: false, failed: null, canBack: true, demo: null });
    return { id };
  }
  const members: Record<string, (...values: never[]) => unknown> = {
    webOpen: open,
    webPlace: () => true,
    webGo: () => true,
    // The closing is told but not kept: the tab's stored state doesn't change.
    webClose: (id: string) => hear({ id, closed: true }),
    webRecord: (id: string, recording: boolean) => tell(id, { recording, steps: 0 }),
    webTeach: (id: string) => ({ sent: 3, sites: [tabs.get(id)?.site] }),
    webHandOver: (_: string, id: string) => ({ ok: true, view: { id, state: "working", say: "Merro carries on" } }),
    webTakeOver: (link: string) => open("https://records.ashmere.example/search", { link }),
    webDemo: (id: string, { kind }: { kind: string }) => {
      tell(id, { demo: { kind, file: null } });
      return { ok: true };
    },
    webDeed: (id: string) => {
      tell(id, { demo: null });
      const demonstration = { id: "demo-1", hosts_needed: ["files.ashmere.example"] };
      return { ok: true, registry: { id: "registry-1", name: "Ashmere" }, demonstration };
    },
    webDemoStop: (id: string) => tell(id, { demo: null }),
  };
  // Each member is wrapped to answer with a promise and to be listed with its arguments. It is
  // listed before it acts, so a call that then fails is listed too.
  const bridge = Object.entries(members).map(([name, act]) => [
    name,
    async (...values: never[]) => {
      asked.push([name, ...values]);
      return act(...values);
    },
  ]);
  // Not wrapped, so it is missing from the list. A second listener takes the place of the first.
  const onWeb = (listener: typeof hear) => {
    hear = listener;
  };
  // Adds to the object that `fakeDesktop` made; `Object.assign` throws if there is none yet.
  Object.assign(Reflect.get(window, "CorvaneDesktop"), Object.fromEntries(bridge), { onWeb });
  // `tellTab` is `tell` itself, so a change made through it reaches the page's listener and is not
  // listed as asked.
  Object.assign(window, { askedOfTabs: asked, tellTab: tell });
}
