import { isRecord, joinPath, listOf, nameOf, recordOf } from "../src/base";
import {
  asMacFinds,
  bodyOf,
  isProjectFolder,
  noProject,
  projectOf,
  Refusal,
  type Request,
  readRecord,
} from "../src/store/serving";
import type { Access } from "./access";
import { type Disk, type DiskFile, textIn } from "./disk";
import type { Version, Versions } from "./versions";

/** A page of versions at the most. */
const PAGE = 200;

interface Served {
  disk: Disk;
  versions: Versions;
}

/** The versions before a number, the newest without one: a page of them, and where the next page begins. */
export async function listVersions({ disk, versions, access }: Served & { access: Access }, { query }: Request) {
  const dir = await projectIn(disk, query.get("dir"));
  const head = (await versions.newest(dir))?.n ?? 0;
  const last = Math.min(head, (wholeIn(query.get("before")) ?? head + 1) - 1);
  const first = Math.max(1, last - Math.min(PAGE, wholeIn(query.get("limit")) || PAGE) + 1);
  // Colleagues share one token: nobody knows which of them saved it.
  const person = access.required ? "You or a colleague" : undefined;
  const page = await versions.between(dir, first, last);
  const saved = page.map((version) => ({ ...shown(dir, version), who: { ...version.who, person } }));
  return { head, you: "", next: first > 1 ? first : null, versions: saved };
}

/** What a project held in one of its versions. */
export async function readVersion({ disk, versions }: Served, { query }: Request) {
  const dir = await projectIn(disk, query.get("dir"));
  const n = wholeIn(query.get("n")) ?? 0;
  const [version] = await versions.between(dir, n, n);
  if (!version) throw new Refusal(404, `This project has no version ${n}.`);
  const named = (await recordIn(versions, dir, version, mapIn(dir, version)))?.chain;
  const chains = Object.keys(version.files).filter((name) => name.endsWith(".chain"));
  const name = chains.find((name) => name === named) ?? chains[0];
  const chain = await recordIn(versions, dir, version, name);
  const documents = listOf(chain?.events).flatMap((event) => listOf(recordOf(event).documents));
  const why = name && !chain && "This version's chain of title can't be read any more.";
  return { ...shown(dir, version), ...(chain && { chain }), ...(why && { why }), documents };
}

/** What a map or a chain held then; null also where that can't be read any more. */
const recordIn = async (versions: Versions, dir: string, { files }: Version, name: string | undefined) =>
  name ? readRecord({ text: async () => textIn(await versions.read(dir, files[name]!.sha)) }) : null;

export async function revert({ disk, versions }: Served, request: Request) {
  const { dir: asked, n, based_on: basedOn } = bodyOf(request);
  const dir = await projectIn(disk, asked);
  if (!Number.isSafeInteger(n)) throw new Refusal(400, '"n" must be a version\'s number.');
  const version = await versions.goBack(dir, n as number, Number.isInteger(basedOn) ? (basedOn as number) : null);
  if (!version) throw behind(await versions.newest(dir));
  const note = await missingLayers({ disk, versions }, dir, version);
  return { ok: true, version: markOf(version), ...(note && { note }) };
}

/** A document is saved on the newest version, so that its author has heard of everybody's work on the project. */
export async function checkVersion(versions: Versions, { path, modified }: DiskFile, basedOn: unknown): Promise<void> {
  if (!Number.isInteger(basedOn)) return;
  const head = await versions.newest(projectOf(path));
  if (head && head.n > (basedOn as number)) throw behind(head, { mtime: modified });
}

const behind = (head: Version | null, more: Record<string, unknown> = {}): Refusal =>
  new Refusal(409, "This project has newer versions.", { reason: "behind", head: markOf(head), ...more });

/** The version as every save and read names it. */
export const markOf = (version: Version | null) => version && { n: version.n, id: version.id };

/** A version puts back the map and the chain. A layer's own file stays as it is, or as gone. */
async function missingLayers({ disk, versions }: Served, dir: string, version: Version): Promise<string> {
  const map = await recordIn(versions, dir, version, mapIn(dir, version));
  const missing: string[] = [];
  const { find } = asMacFinds(disk);
  for (const layer of listOf(map?.layers).filter(isRecord)) {
    const { src } = layer;
    if (typeof src === "string" && src && !(await find(joinPath(dir, src)))) missing.push(`"${layer.name || src}"`);
  }
  if (missing.length === 0) return "";
  const [layers, files] = missing.length === 1 ? ["map layer", "its file is"] : ["map layers", "their files are"];
  return `The ${layers} ${missing.join(", ")} couldn't be put back: ${files} gone.`;
}

/** What the History window reads of a version. */
function shown(dir: string, { n, id, at, kind, summary, who, revert, files }: Version) {
  const map = mapIn(dir, { files });
  return { n, id, at, kind, summary, who, revert, files: map ? { map: { sha: files[map]!.sha } } : {} };
}

/** The project's map as the list of projects has it: named after its folder, else the newest. */
function mapIn(dir: string, { files }: Pick<Version, "files">): string | undefined {
  const maps = Object.keys(files).filter((name) => name.endsWith(".deedmap"));
  const own = maps.find((name) => name === `${nameOf(dir)}.deedmap`);
  return own ?? maps.sort((one, other) => files[other]!.modified - files[one]!.modified)[0];
}

async function projectIn(disk: Disk, asked: unknown): Promise<string> {
  const dir = joinPath("/", typeof asked === "string" ? asked : "");
  if (!isProjectFolder(dir) || (await disk.under(dir, "none")).length === 0) throw noProject();
  return dir;
}

const wholeIn = (text: string | null): number | null => (text && /^\d{1,9}$/.test(text) ? Number(text) : null);
