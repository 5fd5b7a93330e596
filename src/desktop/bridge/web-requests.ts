import type { DemoOptions } from "../../base/types";
import type { DeviceBrowserInstance } from "../web";
import { fieldsOf, GOAL_KEYS, isTrue, rectOf, SITE_KEYS, text, textsOf, unlessFalse } from "./forcing";
import type { Handle } from "./requests";

const TAB = 40;
const ADDRESS = 4000;
const BROWSER = 80;
const ACTIONS = new Set(["back", "forward", "reload", "stop", "go"]);
const SITE_CUTS: Record<(typeof SITE_KEYS)[number], number> = { name: 200, state: 40, county: 200, towns: 200 };

const cut = (value: unknown, most: number): string => text(value).slice(0, most);

/** The page's requests for the owner's own tabs, each argument cut once more before it goes on. */
export function handleWeb(handle: Handle, browser: () => DeviceBrowserInstance): void {
  handle("web-open", (address: unknown, options: unknown) => {
    const { link, record } = fieldsOf(options) ?? {};
    return browser().open(cut(address, ADDRESS), {
      link: typeof link === "string" ? link : "",
      record: unlessFalse(record),
    });
  });
  handle("web-place", (tab: unknown, where: unknown, rect: unknown, focus: unknown) =>
    browser().place(cut(tab, TAB), where === "web" ? "web" : "main", rectOf(rect), isTrue(focus)),
  );
  handle("web-go", (tab: unknown, action: unknown, address: unknown) =>
    browser().go(cut(tab, TAB), ACTIONS.has(text(action)) ? text(action) : "", cut(address, ADDRESS)),
  );
  handle("web-close", (tab: unknown) => browser().close(cut(tab, TAB)));
  handle("web-record", (tab: unknown, on: unknown) => browser().setRecording(cut(tab, TAB), isTrue(on)));
  handle("web-teach", (tab: unknown, source: unknown) => browser().teach(cut(tab, TAB), cut(source, 20)));
  handle("web-hand-over", (tab: unknown, remote: unknown) => browser().handOver(cut(tab, TAB), cut(remote, BROWSER)));
  handle("web-take-over", (remote: unknown, options: unknown) =>
    browser().takeOver(cut(remote, BROWSER), { record: unlessFalse(fieldsOf(options)?.record) }),
  );
  handle("web-demo", (tab: unknown, options: unknown) => browser().demo(cut(tab, TAB), demoOf(options)));
  handle("web-deed", (tab: unknown) => browser().deed(cut(tab, TAB)));
  handle("web-demo-stop", (tab: unknown) => browser().stopDemo(cut(tab, TAB)));
}

function demoOf(options: unknown): DemoOptions {
  const { goal, registry, kind, kind_name, site } = fieldsOf(options) ?? {};
  const goals = textsOf(goal, GOAL_KEYS);
  const sites = textsOf(site, SITE_KEYS);
  const cutAll = (texts: Record<string, string>, most: (name: string) => number) =>
    Object.fromEntries(Object.entries(texts).map(([name, value]) => [name, value.slice(0, most(name))]));
  return {
    goal: goals && cutAll(goals, () => 200),
    registry: cut(registry, 20),
    kind: cut(kind, 20) || "registry",
    kind_name: cut(kind_name, 60),
    site: (sites && cutAll(sites, (name) => SITE_CUTS[name as keyof typeof SITE_CUTS])) as DemoOptions["site"],
  };
}
