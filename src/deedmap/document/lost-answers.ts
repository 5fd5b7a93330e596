import { folderOf, listOf, recordOf } from "../../base";
import { CorvaneProject } from "../../store";
import type { DeedMapDeps, MapFile, MapMarks } from "../types";

interface Unanswered {
  /** The SHA-256 of what its store would have written down. */
  sha: Promise<string>;
  /** What our map held then. */
  held: MapMarks;
}

/** The newest first. */
const unanswered = new WeakMap<MapFile, Unanswered[]>();

/** A line broke before the answer to a save came. `text` is what its store writes down. */
export function noteUnanswered(file: MapFile, text: string, held: MapMarks): void {
  const sha = CorvaneProject.sha256(new TextEncoder().encode(text)).catch(() => "");
  unanswered.set(file, [{ sha, held }, ...(unanswered.get(file) ?? [])]);
}

/**
 * Others changed the map since. A server lists what each version of a project held: was one of those saves stored, it is
 * as if its answer had come, and our new records that others moved or deleted meanwhile are known for ours.
 */
export async function hearAgain(
  file: MapFile,
  path: string,
  { apiJSON, basedOn }: Pick<DeedMapDeps, "apiJSON" | "basedOn">,
): Promise<void> {
  const sent = unanswered.get(file);
  if (!sent || !basedOn) return;
  const known = Number(basedOn(path) ?? 0); // the same may have been stored before, and taken back
  const versions = `versions?dir=${encodeURIComponent(folderOf(path))}&limit=200`;
  const answer = await apiJSON<unknown>(versions).catch(() => null); // not every store has them
  const since = listOf(recordOf(answer).versions).map(recordOf);
  const shas = since.filter(({ n }) => Number(n) > known).map(({ files }) => recordOf(recordOf(files).map).sha);
  for (const { sha, held } of sent) {
    if (!shas.includes(await sha)) continue;
    Object.assign(file, { held, sent: [] });
    break;
  }
  unanswered.delete(file);
}
