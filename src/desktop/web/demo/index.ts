import type { OnBeforeRequestListenerDetails } from "electron";
import type { SourceKind } from "../../../agent/types";
import { isRecord, listOf, recordOf } from "../../../base";
import type { DemoOptions, Refusal } from "../../../base/types";
import { webUrl } from "../addresses";
import { siteOf } from "../cookies";
import { cut } from "../cut";
import { sourceId } from "../ids";
import { MAX_REQUESTS, MAX_STEPS } from "../limits";
import { parsedText, said } from "../said";
import { empty, hiddenOf, keepSought, leaving, setMadeAt, wayOf } from "../secrets";
import type { Steps } from "../steps";
import type { CapturedRequest, Demo, Tab, TabHost } from "../types";
import { bodyOf } from "./body";
import { goalOf, KIND_SHAPES, valuesOf } from "./goal";
import { cleanPairs, readPairs } from "./pairs";

export { bodyOf } from "./body";
export { goalOf, KIND_SHAPES, SHAPES } from "./goal";
export { cleanPairs, PAIRS } from "./pairs";

/** Their records are pages of facts, which are read where they are shown. */
const READS_FACTS: ReadonlySet<string> = new Set<SourceKind>(["assessor", "gis", "other"]);
const FAILED = "Merro couldn't take what you showed it just now. Press This Is The Deed again.";

export const endDemo = (tab: Tab): void =>
  void Object.assign(tab, { demo: null, steps: [], full: false, recording: tab.wasRecording });

const refused = (error: string, say: string) => ({ error, say });

/** Takes and sends what the owner shows the agent. Forgetting it unsent is the browser's own `stopDemo`. */
export function createDemonstrations({ tabs, tell, request }: TabHost, steps: Steps) {
  async function demo(id: string, options: DemoOptions): Promise<{ ok?: true } & Refusal> {
    const tab = tabs.get(id);
    if (!tab) return refused("gone", "That tab is closed.");
    const page = webUrl(tab.wc.getURL());
    if (!page) return refused("refused", "Go to the site first.");
    const kind = options.kind || "registry";
    if (!KIND_SHAPES.has(kind)) return refused("refused", "Say what kind of site it is.");
    const goal = goalOf(options.goal, kind);
    if (!goal) return refused("refused", "Say what you're looking up: fill in its boxes, or say it in a few words.");
    const registry = sourceId(options.registry);
    if (!tab.demo) tab.wasRecording = tab.recording;
    tab.demo = {
      kind,
      goal,
      registry,
      host: page.hostname,
      requests: [],
      downloads: [],
      full: false,
      kindName: kind === "other" ? cut(options.kind_name, 60) : "",
      site: registry ? null : siteFrom(options.site),
    };
    tab.steps = [];
    keepSought(tab.known, ...valuesOf(goal));
    // Switched on like any recording, so that the page has the recorder and its first step.
    steps.setRecording(id, true);
    return { ok: true };
  }

  /** Takes every request that the session lets through. It may fail: the request goes anyway. */
  function capture(details: OnBeforeRequestListenerDetails): void {
    const { webContentsId, resourceType, uploadData } = details;
    const tab = [...tabs.values()].find((one) => one.demo && !one.closed && one.wc.id === webContentsId);
    const address = webUrl(details.url);
    if (!tab?.demo || !address) return;
    const method = (details.method || "GET").toUpperCase();
    const type = TYPES.get(resourceType) ?? "other";
    const isSent = method !== "GET" && (resourceType === "object" || resourceType === "other");
    if (type === "other" && !isSent) return;
    if ((type === "xhr" || type === "other") && !isOwnSite(tab, address.hostname)) return;
    if (tab.demo.requests.length >= MAX_REQUESTS) {
      tab.demo.full = true;
      return;
    }
    const made: CapturedRequest = {
      method,
      url: details.url.slice(0, 2000),
      type,
      body: "none",
      after: tab.steps.length,
      ...bodyOf(uploadData),
    };
    setMadeAt(made, Date.now());
    if (tab.signingIn || isUnheard(tab, details)) empty(made);
    tab.demo.requests.push(made);
    tell(tab);
  }

  async function deed(id: string): Promise<Record<string, unknown> & Refusal> {
    const tab = tabs.get(id);
    const shown = tab?.demo;
    if (!tab || !shown) return refused("gone", "Press Show Merro first.");
    const page = webUrl(tab.wc.getURL())?.href ?? "";
    if (!page && !shown.downloads.length) return refused("refused", "Go to the page that shows it first.");
    const found = page && READS_FACTS.has(shown.kind) ? await readPairs(tab) : null;
    if (tab.demo !== shown) return refused("gone", "Press Show Merro first."); // stopped meanwhile: nothing of it goes
    const json = JSON.stringify(demonstrationOf(tab, shown, page, found));
    const answer = await request({ method: "POST", path: "api/registry/demonstration", active: true, json });
    if (answer.status !== 201) return refused(answer.error || "refused", answer.say || said(answer) || FAILED);
    if (tab.demo === shown) endDemo(tab);
    tell(tab);
    return { ok: true, ...takenFrom(parsedText(answer)) };
  }

  return { demo, deed, capture };
}

const TYPES: ReadonlyMap<string, CapturedRequest["type"]> = new Map([
  ["mainFrame", "page"],
  ["subFrame", "frame"],
  ["xhr", "xhr"],
]);

/** The recorder hears nothing of what is typed in a frame of another site. */
function isUnheard({ wc }: Tab, { initiatorOrigin, resourceType, url }: OnBeforeRequestListenerDetails): boolean {
  const page = webUrl(wc.getURL())?.origin;
  const asks = initiatorOrigin ?? page;
  return asks !== page || (resourceType === "subFrame" && new URL(url).origin !== page);
}

/** A page's own calls, to the sites it was on; never another company's counters. */
function isOwnSite({ demo, trail }: Tab, host: string): boolean {
  const been = [demo!.host, ...trail.flatMap((address) => webUrl(address)?.hostname ?? [])];
  return been.some((one) => siteOf(one) === siteOf(host));
}

function siteFrom(given: unknown): Demo["site"] {
  const { name, state, county, towns } = recordOf(given);
  const site = { name: cut(name, 200), state: cut(state, 40), county: cut(county, 200), towns: cut(towns, 200) };
  return site.name ? site : null;
}

/** All that leaves the device of what was shown, each part judged once more. */
function demonstrationOf(tab: Tab, demo: Demo, page: string, pairs: unknown) {
  const { address, title: titleOf, step, request, file: fileOf } = leaving(tab);
  const last = demo.downloads.at(-1);
  const file = last?.sha256 ? last : null;
  const title = tab.signingIn ? "" : titleOf(tab.wc.getTitle());
  const shown = tab.signingIn ? wayOf(page) : page;
  const { kind, kindName, goal, requests, full, registry, site } = demo;
  return {
    kind,
    goal,
    steps: tab.steps.slice(0, MAX_STEPS).map(step),
    requests: requests.slice(0, MAX_REQUESTS).map(request),
    requests_full: full,
    result: {
      url: address(file?.url || shown || last?.url || ""),
      title,
      ...(file && { file: factsOf(file, fileOf) }),
      ...(pairs !== null && { pairs: cleanPairs(pairs, tab.signingIn ? () => true : hiddenOf(tab)) }),
    },
    title,
    ...(kindName && { kind_name: kindName }),
    ...(registry && { registry }),
    ...(!registry && site && { site }),
  };
}

const factsOf = ({ url: _, name, ...facts }: Demo["downloads"][number], fileOf: (name: string) => string) => ({
  name: fileOf(name),
  ...facts,
});

/** What the server made of it, in plain texts. */
function takenFrom(answer: unknown) {
  const { demonstration, registry } = recordOf(answer);
  const made = recordOf(demonstration);
  const source = isRecord(registry) ? registry : {};
  const hosts = listOf(made.hosts_needed).slice(0, 20);
  return {
    demonstration: {
      id: cut(made.id, 20),
      registry: cut(made.registry, 20),
      hosts_needed: hosts.map((host) => cut(host, 253)),
    },
    registry: { id: cut(source.id, 20), name: cut(source.name, 200) },
  };
}
