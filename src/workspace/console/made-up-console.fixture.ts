import { forget, keep, kept, orStopped } from "../../base";
import { ApiError } from "../../store";
import type { Api, ApiOptions } from "../../store/types";
import type { Features } from "./chat/project/project-index";
import type { ConsoleParts } from "./context";
import { createElements } from "./elements";
import type { ConsoleEdition, ConsoleHost } from "./types";
import { makeConsole } from "./whole";

/** What the server answers to a route; "POST chat" and the like. */
// biome-ignore lint/suspicious/noExplicitAny: each route knows what it is sent
export type Answers = Record<string, (json: any, path: string, options: ApiOptions) => unknown>;

const nothing = () => {};
let newest = 0;
let parts: ConsoleParts | null = null;

/**
 * The whole console on a page of its own, with made-up projects and a server that answers as told; or behind `door`, with
 * what the page before it kept.
 */
export function madeUpConsole(own: Answers = {}, edition: Partial<ConsoleEdition> = { MERRO: true }, door?: Api) {
  const mine = ++newest;
  if (parts) parts.store.chatAt = "a test that is over"; // what it still saves isn't the next one's
  const answers: Answers = { "GET health": () => ({ ok: true }), ...own };
  if (!door) localStorage.clear();
  document.body.replaceChildren();
  const el = document.createElement("section");
  el.style.cssText = "display: flex; flex-direction: column; width: 600px; height: 400px";
  document.body.append(el);
  const chat = createElements(el);
  /** What was told in passing. */
  const toasts: string[] = [];
  const sent: [route: string, json: unknown][] = [];

  async function apiJSON(path: string, options: ApiOptions = {}): Promise<unknown> {
    if (mine !== newest) throw new ApiError("This test is over.", { offline: true });
    const route = `${options.method ?? "GET"} ${path.split("?")[0]}`;
    sent.push([route, options.json]);
    if (door) return door(path, options).then((answer) => (route === "POST chat" ? answer : answer.json()));
    if (!answers[route]) throw Object.assign(new Error("HTTP 404"), { status: 404 });
    const answer = Promise.resolve(answers[route](options.json, path, options));
    return options.signal ? orStopped(answer, options.signal) : answer;
  }

  const api = async (path: string, options?: ApiOptions): Promise<Response> => {
    const answer = await apiJSON(path, options);
    return answer instanceof Response ? answer : Response.json(answer);
  };

  const map = {
    path: null as string | null,
    doc: null as { title: string } | null,
    unsaved: false,
    flushSave: async () => {},
    lotFeatures: (): Features => ({ monuments: [], lines: [], lots: [] }),
    async open(path: string) {
      Object.assign(map, { path, doc: { title: path } });
      made.following.followProjectChat();
      return true;
    },
    refresh: nothing,
    addOrFocus: nothing,
  };
  const PREFIX = "corvane.next.";
  const host = {
    build: {},
    edition: { CHAT: true, ...edition },
    storage: { server: {}, init: async () => ({ server: true }), apiJSON, api },
    agentKnown: nothing,
    connection: { level: { old: false }, hooks: {} },
    settings: {
      get: (key: string, otherwise: unknown) => kept(PREFIX + key, otherwise),
      // A test that is over keeps nothing for the next one.
      set: (key: string, value: unknown) => mine !== newest || keep(PREFIX + key, value),
      del: (key: string) => forget(PREFIX + key),
      section: () => {},
      rows: nothing,
      refresh: nothing,
    },
    commands: { register: nothing, run: nothing, shortcutLabel: () => "" },
    toast: (text: string) => void toasts.push(text),
    reload: () => void toasts.push("(reloaded)"),
    madeProject: nothing,
    recentTitle: () => "",
    chat,
    manager: { isOpen: () => true, open: nothing, close: nothing, ownWindow: () => null },
    pane: () => null,
    map,
    chain: { path: null, doc: null, graph: null, reload: nothing, done: async () => {} },
    project: { now: null, end: nothing },
    mapBefore: "",
    isSavingChain: () => false,
    isAsking: () => false,
    timeline: { value: null, set: nothing, on: () => () => {} },
    chainView: { selected: null, select: nothing, range: () => null },
    titleFlow: { model: null, showLot: nothing, highlightNode: nothing },
    docViewer: { entry: null, docIndex: 0, pageCount: 0 },
    link: { pinFeature: nothing, open: nothing },
  } as unknown as ConsoleHost;
  const made = makeConsole(host);
  parts = made;
  return { host, parts: made, chat, map, toasts, sent };
}
