import { webcrypto } from "node:crypto";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";

type Answer = Record<string, unknown>;

export interface TestHub {
  address: string;
  /** What the Hub and the agent were asked, as "POST agents/a1/session". */
  asked: string[];
  agents: { id: string; name: string; state: string }[];
  /** Answers to the next asks for a session, before it is ready. */
  steps: Answer[];
  /** What the agent answers. */
  agent(request: IncomingMessage, response: ServerResponse): void;
  /** Forgets every session it gave. */
  forget(): void;
  close(): Promise<void>;
}

/** A Hub and an agent on this machine, as docs/hub.md describes them. It believes only what a device's own key signed. */
export async function testHub(): Promise<TestHub> {
  const challenges = new Set<string>();
  let tokens = new Set<string>();
  let count = 0;
  const token = () => {
    const made = `t${++count}`;
    tokens.add(made);
    return { token: made, expires: Date.now() + 60_000 };
  };

  async function hubAnswer(route: string, json: Answer, bearer: string): Promise<Answer> {
    if (route === "POST device/challenge") {
      const challenge = `c${++count}`;
      challenges.add(challenge);
      return { challenge };
    }
    if (route === "POST device/session") return (await proves(json)) ? token() : { error: "signed-out" };
    if (!tokens.has(bearer)) return { error: "session" };
    if (route === "GET agents") return { agents: hub.agents };
    if (/^POST agents\/\w+\/session$/.test(route))
      return hub.steps.shift() ?? { state: "ready", name: "Merro", address: hub.address, ...token() };
    if (route.endsWith("/stop")) return { held: true };
    return { agent: { state: "on" }, me: { name: "Howe & Lane" } };
  }

  async function proves({ device, pub, challenge, signature }: Answer): Promise<boolean> {
    if (!challenges.delete(String(challenge))) return false;
    const raw = Buffer.from(String(pub), "base64url");
    const id = Buffer.from(await webcrypto.subtle.digest("SHA-256", raw)).toString("base64url");
    const pair = { name: "ECDSA", namedCurve: "P-256" };
    const key = await webcrypto.subtle.importKey("raw", raw, pair, false, ["verify"]);
    const signed = new TextEncoder().encode(`corvane-device\n${hub.address}\n${challenge}`);
    const proof = Buffer.from(String(signature), "base64url");
    return id === device && webcrypto.subtle.verify({ name: "ECDSA", hash: "SHA-256" }, key, proof, signed);
  }

  const server = createServer(async (request, response) => {
    const path = request.url!.slice(1);
    const route = `${request.method} ${path}`;
    hub.asked.push(route);
    const bearer = (request.headers.authorization ?? "").replace("Bearer ", "");
    if (/^(api|files)\//.test(path)) {
      if (tokens.has(bearer)) return hub.agent(request, response);
      response.statusCode = 401;
      return response.end();
    }
    let text = "";
    for await (const part of request) text += part;
    response.end(JSON.stringify(await hubAnswer(route, text ? JSON.parse(text) : {}, bearer)));
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));

  const hub: TestHub = {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    asked: [],
    agents: [{ id: "a1", name: "Merro", state: "asleep" }],
    steps: [],
    agent: (_, response) => response.end("{}"),
    forget: () => {
      tokens = new Set();
    },
    close: async () => {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
  return hub;
}
