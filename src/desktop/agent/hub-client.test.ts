import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { ROUTES } from "../../../e2e/fake-agent/routes";
import type { ShellRequest } from "../../base/types";
import { askShell } from "../../store/server-shell";
import { ownFolder } from "../own-folder.fixture";
import { createOwnFiles } from "../shell/own-files";
import type { Platform } from "../types";
import { loadDevice } from "./device-key";
import type { HubClientInstance } from "./hub-client";
import { HubClient } from "./hub-client";
import { PAGE_ROUTES } from "./routes";
import { type TestHub, testHub } from "./test-hub.fixture";

let hub: TestHub;
let client: HubClientInstance;
let line: typeof fetch;
const steps: string[] = [];
const say = (state: string, words = "") => steps.push([state, words].filter(Boolean).join(" "));

beforeEach(async () => {
  hub = await testHub();
  line = fetch;
  steps.length = 0;
  const safeStorage = {
    isAsyncEncryptionAvailable: async () => false,
    encryptString: (text: string) => Buffer.from(text),
    decryptString: (bytes: Buffer) => bytes.toString(),
  } as unknown as Platform["safeStorage"];
  const files = createOwnFiles(await ownFolder(), process);
  const device = await loadDevice({ safeStorage }, files, "linux");
  const again = await loadDevice({ safeStorage }, files, "linux");
  expect(again.id).toBe(device.id);
  client = HubClient.create({
    hubUrl: hub.address,
    device,
    fetch: (address, init) => line(address, init),
    agentOk: (address) => address.startsWith("http://127.0.0.1"),
    app: "1.0.0",
  });
});

afterEach(() => {
  vi.unstubAllGlobals();
  return hub.close();
});

const connected = () => client.connect(null, { say });

test("the device proves itself, wakes the firm's agent and speaks with it", async () => {
  hub.steps = [
    { state: "asleep", say: "Waking", again: 0.01 },
    { state: "starting", again: 0.01 },
  ];
  expect(await connected()).toEqual({ state: "ready", agent: "a1", name: "Merro" });
  expect(steps).toEqual(["asleep Waking", "starting"]);
  hub.agent = ({ headers, url }, response) => {
    response.setHeader("Content-Type", "application/json");
    response.end(JSON.stringify([url, headers["x-corvane-active"]]));
  };
  const answer = await client.request("a1", { path: "api/chain?path=%2Fa", active: true });
  expect(answer).toMatchObject({ status: 200, text: '["/api/chain?path=%2Fa","1"]' });
});

test("an agent that the owner has left is woken no more", async () => {
  hub.steps = Array(9).fill({ state: "starting", again: 0.01 });
  expect(await client.connect("a1", { say, hasLeft: () => steps.length === 2 })).toEqual({ state: "signed-out" });
  expect(hub.steps).toHaveLength(7);
});

test.each([
  ["starting lost starting lost lost lost", "ready"],
  ["starting lost lost lost lost", "unreachable"],
  ["lost", "unreachable"],
])("after looks that said %s, Merro is %s", async (said, end) => {
  const looks = said.split(" ");
  hub.steps = looks.filter((look) => look !== "lost").map((state) => ({ state, again: 0.01 }));
  line = async (address, init) => {
    if (String(address).endsWith("/a1/session") && looks.shift() === "lost") throw new TypeError("fetch failed");
    return fetch(address, init);
  };
  const { setTimeout } = globalThis;
  vi.stubGlobal("setTimeout", (run: () => void, ms: number) => setTimeout(run, ms === 5000 ? 0 : ms)); // until the next look
  expect(await connected()).toMatchObject({ state: end });
  expect(looks).toEqual([]);
});

test("several agents are a choice; none, and a Hub that is gone, are said so", async () => {
  hub.agents.push({ id: "a2", name: "Second", state: "on" });
  expect(await connected()).toMatchObject({ state: "choose", agents: [{ id: "a1" }, { id: "a2" }] });
  hub.agents.length = 0;
  expect(await connected()).toEqual({ state: "none" });
  await hub.close();
  expect(await connected()).toMatchObject({ state: "unreachable" });
  expect(await client.status("a1")).toMatchObject({ error: "unreachable", hub: true });
});

test.each([
  ["GET", "api/file?path=%2Fa%2F..%2Fb", true],
  ["GET", "files/dl/deed%20of%201872.pdf?path=%2Fa&sign=x", true],
  ["PUT", "files/dl/deed.pdf", false],
  ["GET", "files/dl/%2e%2e", false],
  ["GET", "files/dl/a/../../admin", false],
  ["GET", "files/dl/a%2F..%2f..%2fadmin", false],
  ["POST", "api/registry/lesson", false],
  ["GET", "api/../admin", false],
  ["GET", "api//file", false],
  ["GET", "api/file%2e", false],
  ["GET", "https://x.example/", false],
  ["DELETE", "api/chain", false],
])("%s %s reaches the agent: %s", async (method, path, reaches) => {
  await connected();
  const { error } = await client.request("a1", { method, path });
  expect(error === undefined).toBe(reaches);
  expect(hub.asked.some((route) => route === `${method} ${path}`)).toBe(reaches);
  if (path.endsWith("lesson"))
    expect(await client.request("a1", { method, path }, { shell: true })).not.toHaveProperty("error");
});

test("a session that the agent forgot is opened again, without waking it", async () => {
  await connected();
  hub.forget();
  expect(await client.request("a1", { path: "api/jobs" })).toMatchObject({ status: 200 });
  hub.forget();
  hub.steps = [{ state: "asleep" }];
  expect(await client.request("a1", { path: "api/jobs" })).toMatchObject({ error: "asleep" });
});

test("a stream is read as text, and one that is cut doesn't pass for whole", async () => {
  await connected();
  let cut = () => {};
  hub.agent = (_, response) => {
    response.setHeader("Content-Type", "text/event-stream");
    const bytes = Buffer.from("data: é\n");
    response.write(bytes.subarray(0, 7));
    setTimeout(() => response.write(bytes.subarray(7)), 30);
    cut = () => response.destroy();
  };
  const { stream } = await client.request("a1", { method: "POST", path: "api/chat", json: "{}" });
  let text = "";
  while (!text.endsWith("\n")) text += (await client.read(String(stream))).text;
  expect(text).toBe("data: é\n");
  cut();
  await expect(client.read(String(stream))).rejects.toThrow();
  expect(await client.read(String(stream))).toEqual({ done: true });
  const other = await client.request("a1", { method: "POST", path: "api/chat", json: "{}" });
  client.cancelAll();
  expect(await client.read(String(other.stream))).toEqual({ done: true });
});

test("a file comes as its own bytes, also where it is text", async () => {
  await connected();
  const latin1 = Buffer.from("N 45° E", "latin1");
  hub.agent = (_, response) => void response.setHeader("Content-Type", "text/plain").end(latin1);
  for (const path of [
    "api/file?path=calls.txt",
    "files/dl/calls.txt?path=calls.txt",
    "api/browser/file?id=b&name=calls.txt",
  ])
    expect(Buffer.from((await client.request("a1", { path })).bytes!)).toEqual(latin1);
});

test("a change whose answer is lost may have been made; one that found no line wasn't", async () => {
  await connected();
  const post = { method: "POST", path: "api/jobs", json: "{}" };
  hub.agent = (_, response) => void response.destroy();
  expect(await client.request("a1", post)).toMatchObject({ error: "lost" });
  line = async () => Promise.reject(new Error("net::ERR_INTERNET_DISCONNECTED"));
  expect(await client.request("a1", post)).toMatchObject({ error: "unreachable" });
});

describe("a large file that the page sends", () => {
  const MB = 1_000_000;
  /** How much of it the app was given so far. */
  let given: number;
  const send = (size: number, signal?: AbortSignal) =>
    askShell("upload?name=plan.tif", {
      method: "POST",
      headers: new Headers(),
      body: new Blob([new Uint8Array(size).fill(7)]),
      signal,
    });

  beforeEach(async () => {
    given = 0;
    vi.stubGlobal("CorvaneDesktop", {
      merroRequest: (request: ShellRequest) => client.request("a1", request),
      merroPiece(id: string, piece: Uint8Array | null) {
        given += piece?.length ?? 0;
        return client.piece(id, piece);
      },
      merroCancel: client.cancel,
    });
    await connected();
  });

  test("arrives whole, also once the agent forgot its session", async () => {
    hub.agent = async (request, response) => {
      const parts: Buffer[] = [];
      for await (const part of request) parts.push(part);
      response.setHeader("Content-Type", "application/json");
      response.end(JSON.stringify(Buffer.concat(parts).equals(Buffer.alloc(9 * MB, 7))));
    };
    hub.forget();
    expect(await (await send(9 * MB)).json()).toBe(true);
  });

  test("waits in the page for a slow line, and is on its way no more once it is stopped", async () => {
    const stop = new AbortController();
    let readOn = () => {};
    const isWhole = new Promise((end) => {
      hub.agent = (request) => {
        request.once("data", () => request.pause()).once("close", () => end(request.complete));
        readOn = () => request.resume();
      };
    });
    const sent = send(90 * MB, stop.signal);
    await expect.poll(() => given).toBeGreaterThan(4 * MB);
    await new Promise((wait) => setTimeout(wait, 200));
    expect(given).toBeLessThan(45 * MB);
    stop.abort();
    await expect(sent).rejects.toThrow("Stopped");
    readOn();
    expect(await isWhole).toBe(false);
  });
});

test("an answer too large to hand on is refused before it is read", async () => {
  await connected();
  hub.agent = (_, response) => {
    response.setHeader("Content-Length", 65 * 1024 * 1024);
    response.write("x");
  };
  expect(await client.request("a1", { path: "api/file?path=a" })).toMatchObject({ error: "too-big" });
});

test("only an agent's own address is one", () => {
  const ok = HubClient.agentUrlOk;
  expect(ok("https://a1.agents.corvane.example/api", "a1")).toBe(true);
  for (const address of [
    "http://a1.agents.corvane.example",
    "https://a2.agents.corvane.example",
    "https://a1.agents.corvane.example.evil.example",
    "https://x@a1.agents.corvane.example",
    "https://a1.agents.corvane.example:444",
    "nonsense",
  ])
    expect(ok(address, "a1"), address).toBe(false);
});

test("the page may ask the agent all that it asks a firm's server, and what only an agent answers", () => {
  const server = readFileSync(resolve(import.meta.dirname, "../../store/routes/index.ts"), "utf8");
  const stored = [...server.matchAll(/"((?:GET|POST|PUT|DELETE) [a-z/]+)"/g)].map(([, route]) => route!);
  expect(stored.length).toBeGreaterThan(10);
  const asked = [...stored, ...Object.keys(ROUTES)].filter((route) => !NOT_IN_THE_APP.has(route));
  const missing = asked.filter((route) => !PAGE_ROUTES.has(route.replace(" ", " api/")));
  expect(missing).toEqual([]);
});

/** In the app the owner's own tabs take its place. */
const NOT_IN_THE_APP = new Set(["POST browser/open"]);
