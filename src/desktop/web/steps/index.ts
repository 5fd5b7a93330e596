import { isRecord } from "../../../base";
import { webUrl } from "../addresses";
import { cut } from "../cut";
import { MAX_STEPS, MAX_TRAIL, WORLD } from "../limits";
import { pageScript } from "../page-scripts";
import { emptyAll, keepCarried, keepMark, keepTokens, leaving, pinNamed, rescan, wayOf } from "../secrets";
import type { RecordedStep, Steps, Tab, TabHost } from "../types";
import { cleanStep } from "./clean";

/** A request may be on its way a moment before the key that it carries is marked. */
const BEFORE_TYPING_MS = 2000;
const PAUSE_MS = 30_000;

/** The recorder's text for one tab, whose secret word it begins its messages with; `key` keys its marks. */
export const RECORDER = (nonce: string, key = nonce): string =>
  `(() => {\n${pageScript("recorder")}\nrecorder(${JSON.stringify(nonce)}, ${JSON.stringify(key)});\nreturn true;\n})()`;

export function createSteps({ tabs, tell, readClosedRoots, letGo }: TabHost): Steps {
  /** The secret field that is being typed into, and since when. */
  const typing = new WeakMap<Tab, { field: string; since: number; last: number }>();

  /** The field of each step of typing. It doesn't go with the step. */
  const typedIn = new WeakMap<RecordedStep, string>();

  const record = (tab: Tab): void => {
    const code = RECORDER(tab.nonce, tab.known.key);
    tab.wc.executeJavaScriptInIsolatedWorld(WORLD, [{ code }]).catch(() => {}); // it is leaving
  };

  function heard(tab: Tab, message: string): void {
    if (!message.startsWith(tab.nonce)) return;
    let given: unknown;
    try {
      given = JSON.parse(message.slice(tab.nonce.length));
    } catch {
      return;
    }
    if (!isRecord(given)) return;
    // Who doesn't record while signing in is no worse off: secrets are known again whenever they were typed.
    if (given.kind === "place") signIn(tab, given.signIn);
    if (given.kind === "mark") marked(tab, given);
    if (given.kind === "carried" && isMark(given.mark)) keepCarried(tab.known, given.mark);
    const isOn = tab.recording || tab.demo !== null; // a full demonstration still hears of secrets
    const step = isOn && cleanStep(given);
    if (!step) return;
    typedIn.set(step, cut(given.field, 300) || step.el?.css || "");
    if (step.el?.href) {
      const href = webUrl(step.el.href) ? leaving(tab).address(step.el.href) : "";
      if (href) step.el.href = href;
      else delete step.el.href;
    }
    // "Name" beside a password is a user's; elsewhere it is searched for.
    if (given.beside !== true) learnField(tab, step);
    keepStep(tab, step);
  }

  /** Where somebody signs in or pays, nothing is kept but the way, until they do something elsewhere. */
  function signIn(tab: Tab, how: unknown): void {
    const before = tab.signingIn;
    const isOver = how !== "heard" && how !== "unheard";
    tab.signingIn = isOver ? false : before === "unheard" ? before : how;
    // What was typed unheard can't be taken out of the title and the address that it led to.
    if (isOver === !before || before === "unheard") return;
    if (!isOver) {
      keepTokens(tab.known, tab.wc.getURL());
      emptyAll(tab, Date.now() - BEFORE_TYPING_MS);
    }
    // The page shown was taken as a visit when it came, before anybody knew what is done there.
    const way = wayOf(tab, tab.wc.getURL());
    const url = plainOf(tab, tab.wc.getURL());
    const last = tab.steps.at(-1);
    if (last?.kind === "visit" && wayOf(tab, last.url ?? "") === way) Object.assign(last, visit(tab, url));
    if (url && wayOf(tab, tab.trail.at(-1) ?? "") === way) tab.trail[tab.trail.length - 1] = url;
  }

  function marked(tab: Tab, { field, mark, letters, as }: Record<string, unknown>): void {
    if (!isMark(mark) || typeof letters !== "number" || (as !== "piece" && as !== "word" && as !== "name")) return;
    const path = cut(field, 300) || "?";
    keepMark(tab.known, path, { mark, letters, as });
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
    if (!tab.recording) return;
    const last = tab.steps.at(-1);
    const isSameField = step.kind === "type" && last?.kind === "type" && typedIn.get(last) === typedIn.get(step);
    if (isSameField) tab.steps[tab.steps.length - 1] = step;
    else if (tab.steps.length >= MAX_STEPS) {
      tab.recording = false;
      tab.full = true;
    } else tab.steps.push(step);
    tell(tab);
  }

  const plainOf = (tab: Tab, address: string): string =>
    !webUrl(address) ? "" : tab.signingIn ? wayOf(tab, address) : leaving(tab).address(address);

  const titleOf = (tab: Tab, title: string): string => (tab.signingIn ? "" : leaving(tab).title(title));

  const visit = (tab: Tab, url: string): RecordedStep => ({
    kind: "visit",
    url,
    title: titleOf(tab, tab.wc.getTitle()),
  });

  function visited(tab: Tab, address: string): void {
    if (tab.signingIn) keepTokens(tab.known, address);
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
      record(tab);
    },
    heard,
    visited,
    titled(tab, title) {
      const last = tab.steps.at(-1);
      if (last?.kind === "visit" && last.url === plainOf(tab, tab.wc.getURL())) last.title = titleOf(tab, title);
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

const isMark = (mark: unknown): mark is string => typeof mark === "string" && /^[0-9a-f]{16}$/.test(mark);
