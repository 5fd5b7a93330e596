/*
 * Runs two HTTP servers in one process: the firm's own on a free port, and one in front of it that
 * clients talk to. A request under `/api/` whose method and path are in `ROUTES` is answered from
 * the `Agent`, once `agent.take` has said which trouble or prepared answer applies to it. Other
 * requests are piped to the server behind, and upgrades go to `serveScreen`. Closing takes down
 * the front first, then the server behind.
 */
import { createServer, type IncomingMessage, request, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { type Settings, startServer } from "../../server/serve";
import { CorvaneApiLevel } from "../../src/store/serving";
import { Agent, Answer, type Asked } from "./agent";
import { serveScreen } from "./remote-screen";
import { ROUTES } from "./routes";
import { pause } from "./turns";

export { Agent, Answer } from "./agent";
export * from "./beats";

export interface FakeAgent extends Agent {
  address: string;
  close(): Promise<void>;
}

/**
 * A firm's server with an agent on it: the real server answers the page and its storage, and in front of it the
 * stand-in answers the agent's routes. `trainer` serves the trainer's edition.
 */
export async function fakeAgent({
  trainer = false,
  ...settings
}: Settings & { trainer?: boolean }): Promise<FakeAgent> {
  const agent = new Agent(trainer);
  const behind = await startServer({ ...settings, port: 0 });
  const server = createServer((incoming, response) => {
    // A body that isn't valid JSON or a route that throws ends up here. Part of a reply may be out
    // already, so the connection is cut instead of sending an error status.
    answer(agent, behind.port, incoming, response).catch((error) => {
      console.error("The stand-in for the agent failed:", error);
      response.destroy();
    });
  });
  server.on("upgrade", (incoming, socket) => serveScreen(agent.browsers, incoming, socket));
  await new Promise<void>((ready) => server.listen(settings.port, "127.0.0.1", ready));
  // The address and `close` are put on the agent itself, so what a test changes on the result is
  // the same object that the routes read.
  return Object.assign(agent, {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    async close() {
      // `server.close` waits for connections that are still open, and a live stream or an
      // unanswered request would hold it up; they are cut first.
      server.closeAllConnections();
      await new Promise<void>((closed) => server.close(() => closed()));
      await behind.close();
    },
  });
}

async function answer(agent: Agent, port: number, incoming: IncomingMessage, response: ServerResponse): Promise<void> {
  const address = new URL(incoming.url ?? "/", "http://corvane");
  const name = `${incoming.method} ${address.pathname.replace(/^\/api\//, "")}`;
  const route = address.pathname.startsWith("/api/") ? ROUTES[name] : undefined;
  if (!route) {
    if (agent.away) response.destroy();
    else pass(port, incoming, response, agent.isTrainer && address.pathname === "/");
    return;
  }
  const asked = await read(name, address, incoming);
  const { trouble, stand } = agent.take(asked);
  if (trouble === "drop") {
    response.destroy();
    return;
  }
  response.setHeader("X-Corvane-API", String(CorvaneApiLevel.API));
  if (trouble === "after") response.destroy();
  if (trouble === "gateway") response.writeHead(502).end("Bad gateway");
  // Kept as a function because the trouble decides how often it runs. With "twice" it runs two
  // times and the second result is sent; an `Answer` as the trouble takes its place, so the route
  // doesn't run at all. With "after", "gateway" and "never" the work is still done, though the
  // client doesn't get its result.
  const work = async () => {
    if (!stand) return route(agent, asked, response);
    return typeof stand.answer === "function" ? stand.answer(asked) : stand.answer;
  };
  if (trouble === "twice") await work();
  const given = trouble instanceof Answer ? trouble : await work();
  if (trouble === "never") return;
  if (typeof trouble === "number") await pause(trouble);
  // Some routes have written their own reply by now, and some troubles have closed the response;
  // writing the head a second time would throw.
  if (response.headersSent || response.destroyed) return;
  const { status, json } = given instanceof Answer ? given : { status: 200, json: given };
  const text = JSON.stringify(json ?? {});
  const headers = {
    "Content-Type": "application/json",
    "Cache-Control": "no-store",
    "Content-Length": Buffer.byteLength(text),
  };
  response.writeHead(status, headers);
  // The `Content-Length` sent above is that of the whole text, so the client can tell that half of
  // it, followed by a cut, is a broken reply.
  if (trouble === "within") response.write(text.slice(0, text.length / 2), () => response.destroy());
  else response.end(text);
}

/**
 * Reads the body to its end before the route runs. `json` is null unless the content type says
 * JSON, while `bytes` holds the raw body either way, which is what an upload needs.
 */
async function read(route: string, { searchParams }: URL, incoming: IncomingMessage): Promise<Asked> {
  const parts: Buffer[] = [];
  for await (const part of incoming) parts.push(part);
  const bytes = Buffer.concat(parts);
  const isJSON = incoming.headers["content-type"]?.startsWith("application/json");
  const json = isJSON ? JSON.parse(bytes.toString()) : null;
  return { route, query: searchParams, json, bytes, headers: incoming.headers };
}

/** To the firm's server; the trainer's page is marked as one on its way back. */
function pass(port: number, incoming: IncomingMessage, response: ServerResponse, marks: boolean): void {
  const { method, url: path, headers } = incoming;
  const toServer = { ...headers, host: `127.0.0.1:${port}` };
  // A line of its own: the server closes one that rests, and a busy machine would send on it all the same.
  const onward = request({ port, host: "127.0.0.1", method, path, headers: toServer, agent: false });
  onward.on("response", async (back) => {
    if (!marks) {
      response.writeHead(back.statusCode ?? 502, back.headers);
      back.pipe(response);
      return;
    }
    const parts: Buffer[] = [];
    for await (const part of back) parts.push(part);
    const page = Buffer.concat(parts)
      .toString()
      .replace("<head>", '<head><meta name="corvane-edition" content="trainer">');
    // The added tag makes the page longer, so a length in the headers from the server behind would
    // no longer fit; the head is written anew.
    response.writeHead(200, { "Content-Type": "text/html; charset=utf-8" }).end(page);
  });
  onward.on("error", () => response.destroy());
  incoming.pipe(onward);
}
