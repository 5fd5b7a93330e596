import { listFiles, readFile, resolveFiles, uploadLayer, writeFile } from "./bytes";
import { listChains, listMaps, readChain, readMap, saveChain, saveMap } from "./documents";
import { Refusal, type StoredFile } from "./files";
import type { Place, Request } from "./place";
import { deleteProject, listProjects, newMap, newProject } from "./projects";

/**
 * The storage routes, the same over every store: the page answers them from its object store, a server from its
 * folder. A file's own bytes come as `file`, everything else as JSON.
 */
export type Answer = { status: number; json: unknown } | { status: 200; file: StoredFile };

type Route = (place: Place, request: Request) => Promise<unknown>;

const ROUTES: ReadonlyMap<string, Route> = new Map<string, Route>([
  ["GET projects", listProjects],
  ["DELETE files", deleteProject],
  ["GET files/list", listFiles],
  ["POST files/resolve", resolveFiles],
  ["PUT file", writeFile],
  ["GET deedmaps", listMaps],
  ["GET deedmap", readMap],
  ["GET chains", listChains],
  ["GET chain", readChain],
]);

const EDITING_ROUTES: ReadonlyMap<string, Route> = new Map<string, Route>([
  ["POST projects", newProject],
  ["POST deedmaps", newMap],
  ["PUT deedmap", saveMap],
  ["POST deedmap/upload", uploadLayer],
  ["POST deedmap/convert", refuseDWG],
  ["PUT chain", saveChain],
]);

export async function answer(place: Place, request: Request): Promise<Answer> {
  const name = `${request.method} ${request.route}`;
  try {
    if (name === "GET file") return { status: 200, file: await readFile(place, request) };
    const route = ROUTES.get(name) ?? (place.editing ? EDITING_ROUTES.get(name) : undefined);
    if (!route) throw new Refusal(404, `Not available in Corvane yet: ${name}`);
    return { status: 200, json: await route(place, request) };
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    return { status: error.status, json: { error: error.message, ...error.more } };
  }
}

async function refuseDWG(): Promise<never> {
  throw new Refusal(
    501,
    "Corvane can't read DWG files yet (that needs the server's LibreDWG converter). Save the drawing as DXF and add that instead.",
  );
}
