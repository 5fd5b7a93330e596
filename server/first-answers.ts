import { folderOf, isRecord, joinPath } from "../src/base";
import { answer, type Place, SAMPLE_MAP } from "../src/store/serving";

/**
 * What a page asks next when it starts, by the request's path: the map that it had open last, or else the starter job,
 * and its chain. What can't be answered is left out, and the page asks for it itself.
 */
export async function firstAnswers(place: Place, last: string): Promise<Record<string, unknown>> {
  const answers: Record<string, unknown> = {};

  async function ask(route: string, path?: string): Promise<Record<string, unknown>> {
    const query = new URLSearchParams(path === undefined ? {} : { path });
    const given = await answer(place, { method: "GET", route, query, body: "" }).catch(() => null);
    if (!given || !("json" in given) || given.status !== 200 || !isRecord(given.json)) return {};
    answers[path === undefined ? route : `${route}?path=${encodeURIComponent(path)}`] = given.json;
    return given.json;
  }

  /** Somebody may have deleted it. */
  async function starterJob(): Promise<string> {
    const { maps } = await ask("deedmaps");
    return Array.isArray(maps) && maps.some((map) => isRecord(map) && map.path === SAMPLE_MAP) ? SAMPLE_MAP : "";
  }

  const map = last || (await starterJob());
  const { doc } = map ? await ask("deedmap", map) : {};
  const chain = isRecord(doc) && typeof doc.chain === "string" ? doc.chain : "";
  if (chain) await ask("chain", joinPath(folderOf(map), chain));
  return answers;
}
