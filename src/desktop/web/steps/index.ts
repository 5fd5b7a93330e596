import { isRecord } from "../../../base";
import { webUrl } from "../addresses";
import { cut } from "../cut";
import { MAX_MARKS, MAX_STEPS, MAX_TRAIL, WORLD } from "../limits";
import { pageScript } from "../page-scripts";
import { hiddenOf, pinNamed, plainUrl, rescan } from "../secrets";
import type { RecordedStep, Steps, Tab, TabHost } from "../types";
import { cleanStep } from "./clean";

const MOST_TITLE = 200;
/** A request may be on its way a moment before the key that it carries is marked. */
const BEFORE_TYPING_MS = 2000;
const PAUSE_MS = 30_000;

/** The recorder's text for one tab, whose secret word it begins its messages with. */
export const RECORDER = (nonce: string): string =>
  `(() => {\n${pageScript("recorder")}\nrecorder(${JSON.stringify(nonce)});\nreturn true;\n})()`;

export function createSteps({ tabs, tell, readClosedRoots, letGo }: TabHost): Steps {
  /** The secret field that is being typed into, and since when. */
  const typing = new WeakMap<Tab, { field: string; since: number; last: number }>();

  const record = (tab: Tab): void => {
    tab.wc.executeJavaScriptInIsolatedWorld(WORLD, [{ code: RECORDER(tab.nonce) }]).catch(() => {}); // it is leaving
  };

  function heard(tab: Tab, message: string): void {
    const isOn = tab.recording || tab.demo !== null; // a full demonstration still hears of secrets
    if (!isOn || !message.startsWith(tab.nonce)) return;
    let given: unknown;
    try {
      given = JSON.parse(message.slice(tab.nonce.length));
    } catch {
      return;
    }
    if (isRecord(given) && given.kind === "mark") keepMark(tab, given);
    const step = cleanStep(given);
    if (!step) return;
    if (step.el?.href) {
      const href = webUrl(step.el.href) ? plainUrl(step.el.href, tab.secret, hiddenOf(tab), tab.plain) : "";
      if (href) step.el.href = href;
      else delete step.el.href;
    }
    keepStep(tab, step);
  }

  function keepMark(tab: Tab, { field, mark }: Record<string, unknown>): void {
    if (typeof mark !== "string" || !/^[0-9a-f]{16}$/.test(mark)) return;
    const path = cut(field, 300) || "?";
    tab.marks.set(path, mark);
    if (tab.marks.size > MAX_MARKS) tab.marks.delete(tab.marks.keys().next().value!);
    // Half a number is many a harmless value: only what was asked for while it was typed is looked through.
    const now = Date.now();
    const before = typing.get(tab);
    const goesOn = before?.field === path && now - before.last < PAUSE_MS;
    const since = goesOn ? before.since : now - BEFORE_TYPING_MS;
    typing.set(tab, { field: path, since, last: now });
    rescan(tab, since);
  }

  /** A field that was secret once is secret in everything this tab keeps, also when the step itself isn't kept. */
  function learnField(tab: Tab, { el, secret, value }: RecordedStep): void {
    const name = el?.field?.toLowerCase();
    if (!name || tab.secret.has(name)) return;
    if (secret) {
      tab.secret.set(name, secret);
      tab.plain.delete(name);
      rescan(tab);
    } else if (value && pinNamed(el!)) tab.plain.add(name);
  }

  function keepStep(tab: Tab, step: RecordedStep): void {
    learnField(tab, step);
    if (!tab.recording) return;
    const last = tab.steps.at(-1);
    const isSameField = step.kind === "type" && last?.kind === "type" && last.el?.css && last.el.css === step.el?.css;
    if (isSameField) tab.steps[tab.steps.length - 1] = step;
    else if (tab.steps.length >= MAX_STEPS) {
      tab.recording = false;
      tab.full = true;
    } else tab.steps.push(step);
    tell(tab);
  }

  const plainOf = (tab: Tab, address: string): string =>
    webUrl(address) ? plainUrl(address, tab.secret, undefined, tab.plain) : "";

  const visit = (tab: Tab, url: string): RecordedStep => ({
    kind: "visit",
    url,
    title: cut(tab.wc.getTitle(), MOST_TITLE),
  });

  function visited(tab: Tab, address: string): void {
    const url = plainOf(tab, address);
    if (url && tab.trail.at(-1) !== url) {
      tab.trail.push(url);
      tab.trail.splice(0, tab.trail.length - MAX_TRAIL);
    }
    const last = tab.steps.at(-1);
    const isThere = last?.kind === "visit" && last.url === url;
    if (url && tab.recording && !isThere) keepStep(tab, visit(tab, url));
    else tell(tab);
  }

  return {
    documentReady(tab) {
      if (tab.recording || tab.demo) record(tab);
    },
    heard,
    visited,
    titled(tab, title) {
      const last = tab.steps.at(-1);
      if (last?.kind === "visit" && last.url === plainOf(tab, tab.wc.getURL())) last.title = cut(title, MOST_TITLE);
    },
    setRecording(id, on) {
      const tab = tabs.get(id);
      if (!tab) return false;
      tab.recording = on;
      tab.full = false;
      if (on) {
        record(tab);
        readClosedRoots(tab);
        const url = plainOf(tab, tab.wc.getURL());
        if (url) keepStep(tab, visit(tab, url));
      } else {
        tab.steps = [];
        tab.demo = null;
        letGo(tab);
      }
      tell(tab);
      return true;
    },
  };
}
