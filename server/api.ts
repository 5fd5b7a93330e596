import type { IncomingMessage } from "node:http";
import type { ChainDoc } from "../src/chain/types";
import {
  type Answer,
  answer,
  CorvaneApiLevel,
  isRead,
  LIBRARY,
  OUTBOX,
  type Place,
  PROJECTS,
  Refusal,
  type Request,
  SAMPLE_MAP,
} from "../src/store/serving";
import type { ServerInfo } from "../src/store/types";
import type { Access } from "./access";
import { checkFolder, deleteForever, listDeleted, projects, restore, storage } from "./deleted";
import type { Disk } from "./disk";
import { exceptionsIn } from "./exceptions";
import { keepDocument } from "./library";
import { keepReport, listReports } from "./reports";

/** The oldest copy of the page that may still change anything here. */
const OLDEST_API = 1;
/** No project file is larger, so no file in one is. */
const LARGEST_BODY = 512 * 1024 * 1024;

export interface Api {
  disk: Disk;
  access: Access;
  version: string;
}

/** Answers a request to "api/": the storage routes over the server's folder, and what only a server has. */
export async function answerApi(api: Api, incoming: IncomingMessage, address: URL): Promise<Answer> {
  const { disk, access, version } = api;
  const { method = "GET", headers } = incoming;
  const route = address.pathname.slice("/api/".length);
  // A page elsewhere can't send this header without asking first, which is never granted.
  if (method !== "GET" && !headers["x-corvane-app"]) return refusal(403, `Only Corvane's own page can send ${route}.`);
  if (route === "status" && method === "GET") {
    const authorized = access.allows(incoming);
    const status = { version, authorized, auth_required: access.required };
    // What a page asks next comes along: it waits for nothing else when it starts.
    const info = authorized ? { info: infoOf(version) } : {};
    return ok({ ...status, api: CorvaneApiLevel.API, oldest_api: OLDEST_API, ...info });
  }
  if (!access.allows(incoming)) return refusal(401, "This Corvane server wants its access token.");
  if (Number(headers["x-corvane-api"] ?? OLDEST_API) < OLDEST_API && !isRead(method, route)) {
    return { status: 426, json: { error: CorvaneApiLevel.WORDS.old, reason: "update" } };
  }

  const place: Place = { files: disk, readOnly: null, editing: true };
  const request: Request = { method, route, query: address.searchParams, body: await bodyOf(incoming, route) };
  const own = await answerOwn(api, place, request);
  return own === undefined ? answer(place, request) : ok(own);
}

/** What the page's own store hasn't got, or says otherwise. Undefined for every other route. */
async function answerOwn({ disk, version }: Api, place: Place, request: Request): Promise<unknown> {
  switch (`${request.method} ${request.route}`) {
    case "GET next/info":
      return infoOf(version);
    case "GET projects":
      return projects(disk, place);
    case "DELETE files":
      return checkFolder(disk, request);
    case "PUT file":
      return keepDocument(disk, request);
    case "GET projects/deleted":
      return listDeleted(disk);
    case "DELETE projects/deleted":
      return deleteForever(disk, request);
    case "POST projects/restore":
      return restore(disk, request);
    case "GET storage":
      return storage(disk);
    case "GET report":
      return listReports(disk);
    case "POST report":
      return keepReport(disk, place, request);
    case "GET chain/exceptions":
      return exceptionsOf(place, request);
    case "GET health":
      return {}; // no Hub looks after this server, and no agent works behind it
    case "GET registries":
      return { available: false, hosts_applied: false, registries: [], reason: "Merro doesn't work on this server." };
    case "GET localization":
      return { available: false, reason: "Merro doesn't work on this server." };
  }
}

async function exceptionsOf(place: Place, request: Request): Promise<unknown> {
  const read = await answer(place, { ...request, route: "chain" });
  const { doc, error } = ("json" in read ? read.json : {}) as { doc?: ChainDoc; error?: string };
  if (!doc) throw new Refusal(read.status, error ?? "This chain of title can't be read.");
  return exceptionsIn(doc);
}

function infoOf(version: string): ServerInfo {
  return {
    version,
    api: CorvaneApiLevel.API,
    oldest_api: OLDEST_API,
    edition: "full",
    outbox: OUTBOX,
    projects: PROJECTS,
    library: LIBRARY,
    sample_map: SAMPLE_MAP,
    mock: false,
  };
}

const FILE_ROUTES = new Set(["file", "deedmap/upload"]);

async function bodyOf(incoming: IncomingMessage, route: string): Promise<Blob | string> {
  const parts: Buffer<ArrayBuffer>[] = [];
  let size = 0;
  for await (const part of incoming) {
    size += part.length;
    if (size > LARGEST_BODY) throw new Refusal(413, "That's more than this server takes at once (512 MB).");
    parts.push(part);
  }
  return FILE_ROUTES.has(route) ? new Blob(parts) : Buffer.concat(parts).toString("utf8");
}

const ok = (json: unknown): Answer => ({ status: 200, json });
const refusal = (status: number, error: string): Answer => ({ status, json: { error } });
