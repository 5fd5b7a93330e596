import { randomUUID } from "node:crypto";
import * as fs from "node:fs/promises";
import { join } from "node:path";
import { isRecord, recordOf } from "../src/base";
import {
  bodyOf,
  type Place,
  Refusal,
  type Request,
  withoutBearers,
  withoutKeys,
  withoutSecrets,
} from "../src/store/serving";
import type { Disk } from "./disk";

/** Reports wait in this hidden folder, a folder each, for whoever looks after the server to pass them on. */
const REPORTS = ".reports";
const MOST_BYTES = 4 * 1024 * 1024;
/** From where a word begins: looked for from each of its letters, one long word would hold up the whole server. */
const EMAIL = /(?<![\w.%+-])[\w.%+-]+@[\w-]+(?:\.[\w-]+)+/g;

/** The user's earlier reports, the newest first. No agent works here, so none of its thinking goes with them. */
export async function listReports(disk: Disk) {
  const names = await fs.readdir(join(disk.root, REPORTS)).catch(() => []);
  const times = names.map((name) => Number.parseInt(name, 10)).filter(Number.isFinite);
  const reports = times.sort((one, other) => other - one).map((made_at) => ({ made_at, state: "waiting" }));
  return { thinking: false, reports };
}

/** Keeps what the user wrote and the page's log, and the project's own files when they say so. */
export async function keepReport(disk: Disk, place: Place, request: Request) {
  if (typeof request.body === "string" && request.body.length > MOST_BYTES)
    throw new Refusal(413, "That's more than a report can hold.");
  const { what, client, include_project, project } = bodyOf(request);
  if (typeof what !== "string" || !what.trim()) throw new Refusal(400, "Say what happened first.");
  const made_at = Math.floor(Date.now() / 1000);
  const report = withoutPrivate({ made_at, what, client, project });
  const files = new Map([["report.json", new Blob([`${JSON.stringify(report, null, 2)}\n`])]]);
  if (include_project === true) {
    const { map, chain } = recordOf(project);
    for (const [name, path] of Object.entries({ "project.deedmap": map, "project.chain": chain })) {
      const file = typeof path === "string" ? await place.files.find(path) : null;
      if (file) files.set(name, await file.bytes());
    }
  }
  await disk.putFolder(join(disk.root, REPORTS, `${made_at}-${randomUUID().slice(0, 8)}`), files);
  return { ok: true, sender: { present: false } };
}

/** A project is deleted for good: the reports that name its folder, from before it was deleted, go with it. */
export async function forgetReports(disk: Disk, dir: string, deleted: number): Promise<number> {
  const reports = join(disk.root, REPORTS);
  let gone = 0;
  for (const name of await fs.readdir(reports).catch(() => [])) {
    if (Number.parseInt(name, 10) * 1000 > deleted) continue; // by then the folder was another project's
    const text = await fs.readFile(join(reports, name, "report.json"), "utf8").catch(() => "");
    if (![`${dir}/`, encodeURIComponent(`${dir}/`)].some((folder) => text.includes(folder))) continue;
    await fs.rm(join(reports, name), { recursive: true, force: true });
    gone += 1;
  }
  return gone;
}

/** Passwords, keys and addresses are no part of what happened. */
function withoutPrivate(value: unknown): unknown {
  if (typeof value === "string") return withoutSecrets(withoutBearers(withoutKeys(value))).replace(EMAIL, "(removed)");
  if (Array.isArray(value)) return value.map(withoutPrivate);
  if (!isRecord(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, withoutPrivate(inner)]));
}
