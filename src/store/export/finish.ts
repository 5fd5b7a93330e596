/**
 * The export of a finished project, which a firm hands to its client: only what the finished project refers to, and
 * nothing private. It fails closed, and what it leaves out is counted, never named.
 */
import { folderOf, nameOf } from "../../base";
import { isRecord, isText, type Json, jsonOf, toJson } from "../project/json";
import { relPath } from "../project/paths";
import { exportRefused } from "../project/refused";
import type { FinishResult, FinishState, PrunedFile } from "../types";
import type { Exporting } from "./context";
import { dropUncited, renameMissing } from "./missing";
import { diskName, outsideName } from "./names";
import { partiesOf, saidIn } from "./parties";
import { type FinishedChain, finishedChain } from "./prune";
import { records } from "./records";
import { referenced } from "./referenced";
import { exportScrubber, type Scrub } from "./scrub";
import { citingAnew, scrubTexts } from "./texts";
import { type Exported, exportChain, exportMap, exportView } from "./whitelist";

/** Takes out of a gathered project what doesn't go, and rewrites the rest in the package; the store never changes. */
export async function finishExport(state: FinishState): Promise<FinishResult> {
  try {
    return await finish(state);
  } catch {
    // Whatever failed could name what must stay private.
    throw exportRefused();
  }
}

async function finish(state: FinishState): Promise<FinishResult> {
  const { options, files, job, chain: chainPath, map: mapPath } = state;
  const map = await readRecord(state, mapPath);
  // Without its chain nothing tells whose lots the map shows.
  if (isText(map.chain) && chainPath === null) throw new Error("The map's chain isn't in the package.");
  const pruned = chainPath === null ? null : finishedChain(await readRecord(state, chainPath));

  // Jobs are often named for an owner. What the title or a deed that goes says anyway gives nobody away.
  const isSaid = saidIn([map.title, pruned?.doc.title, ...partiesOf(records(pruned?.doc.events))]);
  const others = (await otherProjects(state)).filter((name) => name !== job && !isSaid(name));
  const scrub = exportScrubber(others);
  const exporting: Exporting & { heldName(name: string): boolean } = {
    ...placesOf(state),
    notes: options.notes === "all" ? null : new Set(Array.isArray(options.notes) ? options.notes.map(String) : []),
    mine: new Set(options.mine),
    others,
  };
  const title = scrub(isText(map.title) ? map.title : job);

  const chain = pruned && exportChain(pruned.doc, scrub, { ...exporting, source: sourceRule(state, scrub, exporting) });
  const exportedMap = exportMap(map, scrub, {
    ...exporting,
    base: folderOf(mapPath),
    keepLines: pruned && linesToKeep(pruned),
    theirLines: pruned?.theirLines,
    keepDeeds: pruned?.keptEvents,
  });
  const documents = chain ? [chain, exportedMap] : [exportedMap];

  const left = await leaveOut(state, filesInUse(state, pruned), documents);
  dropUncited(state, pruned?.doc ?? null, exporting);

  for (const document of documents) if (typeof document.title === "string") document.title = scrub(document.title);
  const { scrubbed, renamed } = await scrubTexts(state, scrub);
  if (chain) files.get(chainPath!)!.file = toJson(citingAnew(chain, renamed));
  files.get(mapPath)!.file = toJson(citingAnew(exportedMap, renamed));
  renameMissing(
    state,
    scrub,
    exporting,
    documents.flatMap(({ outside }) => outside),
  );

  const view = exportView(options.view);
  if (view && pruned && !pruned.keptEvents.has(view.selected)) delete view.selected;
  return {
    title,
    exported: {
      at: state.created,
      pruned: left.length,
      bytes: left.reduce((sum, { bytes }) => sum + bytes, 0),
      ...leftOutCounts(pruned, documents),
      ...(scrubbed > 0 && { text_files_scrubbed: scrubbed }),
    },
    view,
    pruned: left,
    leftOut: pruned?.left ?? null,
    notes: documents.flatMap(({ noteList }) => noteList),
  };
}

async function readRecord(state: FinishState, path: string): Promise<Json> {
  const value = jsonOf(await state.read(path));
  if (!isRecord(value)) throw new Error(`${path} holds no record.`);
  return value;
}

async function otherProjects({ options, storage }: FinishState): Promise<string[]> {
  if (options.otherProjects?.length) return options.otherProjects.map(String);
  try {
    return (await storage.folders?.(`${storage.root.replace(/\/+$/, "")}/deedmaps`)) ?? [];
  } catch {
    return []; // a store that can't tell them has none to hide
  }
}

/** Where the package's files lie, as they were gathered: no other file may take the name of one that is left out. */
function placesOf({ files, jobFolder, chain, map, packagePathOf }: FinishState) {
  const gathered = new Set(files.keys());
  const names = new Set<string>();
  const namesByFolder = new Set<string>();
  for (const path of gathered) {
    const name = diskName(nameOf(path));
    names.add(name);
    namesByFolder.add(path.slice(0, -nameOf(path).length).toLowerCase() + name);
  }
  return {
    zdir: jobFolder,
    base: folderOf(chain ?? map),
    zipFor: packagePathOf,
    has: (path: string) => gathered.has(path),
    heldName: (name: string) => names.has(diskName(name)),
    heldIn: (folder: string, name: string) => namesByFolder.has(folder.toLowerCase() + diskName(name)),
  };
}

/** A source that is a file goes by its copy in the package, else by its name alone. */
function sourceRule({ sources, chain }: FinishState, scrub: Scrub, exporting: { heldName(name: string): boolean }) {
  return (source: string): string => {
    const copy = sources.get(source);
    return copy ? relPath(folderOf(chain!), copy) : outsideName(source, scrub, exporting.heldName);
  };
}

/** The lots that stay on the map; null, and every lot stays, where the chain has none. */
function linesToKeep({ doc, left }: FinishedChain): Set<string> | null {
  const kept = records(doc.lines).map(({ id }) => String(id));
  return kept.length + left.lines.length > 0 ? new Set(kept) : null;
}

function filesInUse({ layerFiles, eventFiles }: FinishState, pruned: FinishedChain | null): Set<string> {
  const used = new Set(layerFiles);
  for (const id of pruned?.keptEvents ?? []) for (const path of eventFiles.get(id) ?? []) used.add(path);
  return used;
}

/** Drops every file that nothing in the export uses or names. */
async function leaveOut(
  state: FinishState,
  direct: Set<string>,
  documents: readonly Exported[],
): Promise<PrunedFile[]> {
  const { files, jobFolder: job, map, chain } = state;
  const held = new Map<string, string>();
  const texts = documents.map(textsIn);
  const candidates = [...files].map(([path, { role }]) => ({ path, role }));
  const kept = referenced(candidates, { job, map, chain, direct, texts, held });
  for (const { reason, whole } of state.missing) {
    // A link in the project's folder may lead out of it: the chain names it, but packing wouldn't follow it.
    const place = reason && whole ? state.packagePathOf(whole) : null;
    if (place && !direct.has(place)) kept.delete(place);
  }
  const left: PrunedFile[] = [];
  for (const { path, role } of candidates) {
    if (kept.has(path)) continue;
    const bytes = (await state.fileAt(path))?.size ?? 0;
    const why = held.get(path);
    left.push(why ? { path, bytes, role, held: why } : { path, bytes, role });
    files.delete(path);
  }
  return left.sort((a, b) => (a.path < b.path ? -1 : 1));
}

/** All texts of a document, each on lines of its own: in JSON's form, a line's end would be a letter before a name. */
function textsIn(document: unknown): string {
  const texts: string[] = [];
  JSON.stringify(document, (_, value) => {
    if (typeof value === "string") texts.push(value);
    return value;
  });
  return texts.join("\n");
}

function leftOutCounts(
  pruned: FinishedChain | null,
  documents: readonly Exported[],
): { left_out?: Record<string, number> } {
  const notes = documents.reduce((sum, { notesLeft }) => sum + notesLeft, 0);
  const unknown = documents.reduce((sum, { dropped }) => sum + dropped, 0);
  const counts: Record<string, number> = {};
  if (pruned) {
    const { lines, events, asides, searches, revisions, references } = pruned.left;
    Object.assign(counts, { lots: lines.length, deeds: events, side_notes: asides, searches, revisions, references });
  }
  if (notes > 0) counts.notes = notes;
  if (unknown > 0) counts.unknown_fields = unknown;
  return Object.keys(counts).length > 0 ? { left_out: counts } : {};
}
