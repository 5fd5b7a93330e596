import { extensionOf, folderOf, joinPath, listOf, nameOf } from "../../base";
import { loadChainEditing } from "../../chain";
import { asJSON, newestFirst, Refusal, readRecord, type StoredFile } from "./files";
import { isProjectFolder, names, PROJECTS, projectOf, slug, titleOf } from "./paths";
import { bodyOf, type Place, type Request, textOf } from "./place";

export async function listProjects(place: Place) {
  return { projects: (await projectsIn(place)).map(({ size: _, ...project }) => project) };
}

/** What the list tells of a map or a chain of title. */
export interface Outline {
  title: unknown;
  /** The chain's path, as a map names it. */
  chain: unknown;
  layers: number;
  instruments: number;
}

/** Null where the file can't be read. */
export async function outlineOf(file: StoredFile): Promise<Outline | null> {
  const doc = await readRecord(file);
  return (
    doc && {
      title: doc.title,
      chain: doc.chain,
      layers: listOf(doc.layers).length,
      instruments: listOf(doc.events).length,
    }
  );
}

/** The projects with their files' size, which only a server tells. */
export async function projectsIn({ files }: Place, read = outlineOf) {
  const projects = new Map<string, StoredFile[]>();
  for (const file of await files.under(PROJECTS)) {
    const dir = projectOf(file.path);
    if (dir === file.path) continue;
    const inside = projects.get(dir);
    if (inside) inside.push(file);
    else projects.set(dir, [file]);
  }
  const entries = [...projects].map(async ([dir, inside]) => {
    const map = mapOf(dir, inside);
    if (!map) return null;
    const { title, chain: named, layers = 0 } = (await read(map)) ?? {};
    const chain = typeof named === "string" && named ? await files.find(joinPath(dir, named)) : null;
    const of = chain && (await read(chain));
    return {
      dir,
      name: nameOf(dir),
      map: map.path,
      chain: chain?.path ?? null,
      title: title || of?.title || nameOf(dir),
      layers,
      instruments: of?.instruments ?? 0,
      modified: inside.reduce((newest, { modified }) => Math.max(newest, modified), 0),
      size: inside.reduce((sum, { size }) => sum + size, 0),
    };
  });
  return (await Promise.all(entries)).filter((entry) => entry !== null).sort(newestFirst);
}

/** A project's map: the one named after its folder, else the newest. */
function mapOf(dir: string, inside: StoredFile[]): StoredFile | undefined {
  const maps = inside.filter(({ path }) => folderOf(path) === dir && extensionOf(path) === "deedmap");
  return maps.find(({ name }) => name === `${nameOf(dir)}.deedmap`) ?? maps.sort(newestFirst)[0];
}

export async function newProject({ files }: Place, request: Request) {
  const title = titleOf(textOf(bodyOf(request).title, "title"), "Untitled project");
  const { ops } = await loadChainEditing();
  for (const name of names(slug(title) || "project")) {
    const dir = `${PROJECTS}/${name}`;
    const chain = `${dir}/${name}.chain`;
    const map = `${dir}/${name}.deedmap`;
    const { doc } = ops.init!({ title, job: name, by: "user" }); // the view-only edition makes no projects
    const made = await files.makeFolder(
      dir,
      new Map([
        [chain, asJSON(doc)],
        [map, asJSON({ deedmap: "0.1", title, chain: `${name}.chain`, layers: [] })],
      ]),
    );
    if (made) return { dir, map, chain };
  }
}

export async function newMap({ files }: Place, request: Request) {
  const title = titleOf(textOf(bodyOf(request).title, "title"), "Untitled map");
  for (const name of names(slug(title) || "deedmap")) {
    const path = `${PROJECTS}/${name}/${name}.deedmap`;
    const map = asJSON({ deedmap: "0.1", title, layers: [] });
    if (await files.makeFolder(folderOf(path), new Map([[path, map]]))) return { path };
  }
}

/** Nobody had it, or somebody has just deleted it. */
export const noProject = (): Refusal => new Refusal(404, "That project folder doesn't exist.");

export async function deleteProject({ files }: Place, { query }: Request) {
  const dir = joinPath("/", query.get("dir") ?? "");
  if (!isProjectFolder(dir)) throw new Refusal(403, "Only a project folder can be deleted.");
  if ((await files.under(dir)).length === 0) throw noProject();
  return { ok: true, deleted: await files.removeFolder(dir) };
}
