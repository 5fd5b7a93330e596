/*
 * Answers the requests about browsers by acting on the agent's shared `browsers`. A handler either
 * returns a value, which the caller sends as JSON, or writes to the response itself, as the
 * picture, document and live stream do. Opening a browser, sending input and changing its state
 * all go through `browsers.set`, which wakes the waiting live streams.
 */
import { type Agent, Answer, type Route } from "./agent";

const ROUND_MS = 5000;
const GONE = new Answer(404, { error: "That browser is closed." });

/** The routes of the agent's browsers. */
export const BROWSER_ROUTES: Readonly<Record<string, Route>> = {
  "GET browser": ({ browsers }) => ({ available: true, sessions: [...browsers.all.values()] }),
  "POST browser/open": ({ browsers }, { json }) => browsers.open(json.url, json.setup && { setup: json.setup }),
  "POST browser/take": change({ state: "yours", yours: true, say: "You have it" }),
  "POST browser/give": change({ state: "working", yours: false, say: "Merro carries on" }),
  "POST browser/stop": change({ state: "stopped", yours: false, say: "Stopped" }),
  "POST browser/input": ({ browsers }, { json }) => browsers.input(json) ?? GONE,
  "POST browser/place": ({ browsers }, { json }) => {
    const browser = browsers.all.get(json.id);
    if (!browser) return GONE;
    return { browser: browsers.set(json.id, { setup: null }), registry: { id: "registry-1", name: "Ashmere" } };
  },
  "GET browser/clipboard": ({ browsers }, { query }) => {
    const id = query.get("id") ?? "";
    return { copied_at: browsers.all.get(id)?.copied_at ?? 0, text: browsers.copied(id) };
  },
  "GET browser/frame": ({ browsers }, { query }, response) => {
    response.writeHead(200, { "Content-Type": "image/svg+xml" }).end(browsers.picture(query.get("id") ?? ""));
  },
  "GET browser/file": (_, { query }, response) => {
    response.writeHead(200, { "Content-Type": "text/plain" }).end(`The document ${query.get("name")}`);
  },
  "GET browser/live": async ({ browsers }, { query }, response) => {
    const id = query.get("id") ?? "";
    if (!browsers.all.has(id)) return GONE;
    response.writeHead(200, { "Content-Type": "text/event-stream" });
    const until = Date.now() + ROUND_MS;
    // `seq` counts the changes to all browsers together, so a change to another one sends this
    // one's picture again too. If the time runs out with no change, `next` equals `seq` and the
    // round ends; a client goes on by asking again with the last `seq` it got as `after`.
    for (let seq = Number(query.get("after")); Date.now() < until && !response.destroyed; ) {
      const next = await browsers.change(seq, until - Date.now());
      if (next === seq) break;
      seq = next;
      const img = `data:image/svg+xml;base64,${Buffer.from(browsers.picture(id)).toString("base64")}`;
      response.write(`data: ${JSON.stringify({ view: browsers.all.get(id), img, seq })}\n\n`);
    }
    response.end();
    return undefined;
  },
};

/**
 * Being a function declaration, it is hoisted, so the table above can call it while it is still
 * being built.
 */
function change(fields: object): Route {
  return ({ browsers }: Agent, { json }) => (browsers.all.has(json.id) ? browsers.set(json.id, fields) : GONE);
}
