import { messageOf, pause } from "../../base";
import { CorvaneUnits } from "../../geometry";
import type { FileInfo } from "../../store/types";
import type { MapContext } from "../context";
import { baseName } from "../layers/layer";
import { listed } from "../lots/lotmodel";
import type { Opening } from "../parts";
import { newFile } from "../state";
import type { MapDoc, MapFile, MapView, ReadMap, StoredMap } from "../types";
import { recordVisibility } from "./changes";
import { allMarksOf } from "./marks";
import { recall, rememberMap } from "./memory";

interface OpenAnswer extends ReadMap {
  path: string;
  dir?: string;
  writable?: boolean;
  files?: Record<string, FileInfo | null>;
}

interface Asked {
  view?: MapView;
  /** Nobody asked: what is on screen and unsaved must stay. */
  unasked?: boolean;
  /** Whoever asks knows what to do without it. */
  quiet?: boolean;
}

const POLL_MS = 5000;
/** Whoever goes to another map doesn't wait longer for the last one's save: its change goes on without a window. */
const SAVES_WITHIN_MS = 8000;
const MANY_SHAPES = 5000;
const NOTE_AFTER_MS = 1000;

export function create(map: MapContext) {
  const { st, els, deps } = map;
  let latest = 0;
  /** A save that was waited for as long as it may take. */
  let hanging: Promise<unknown> | null = null;
  let poll: ReturnType<typeof setTimeout> | undefined;

  async function open(path?: string | null, asked: Asked = {}): Promise<boolean | undefined> {
    if (!path) return undefined;
    const mine = ++latest; // a later open overtakes this one
    st.opening++;
    try {
      if (!asked.unasked) map.lotEditor?.reset(); // its undo steps belong to the map as it was
      await saveFirst(path);
      if (mine !== latest || (asked.unasked && st.unsaved)) return false;
      if (path !== st.path && st.doc) st.fitPending = null; // that one was for the old map
      st.loadingMap = true;
      map.setStatus("Opening…");
      const answer = await read(path, asked, () => mine === latest);
      if (mine !== latest) return false;
      st.loadingMap = false;
      if (!answer) {
        map.changes.syncWritable();
        return false;
      }
      const left = map.saving.handOver();
      if (left) deps.toast(`The last change to ${titleOf(st.doc!, st.path!)} was not saved.`, true);
      show(answer, asked);
      if (left) deps.onOvertaken?.(left);
      return true;
    } catch (error) {
      if (mine !== latest) return false;
      st.loadingMap = false;
      map.changes.syncWritable();
      // Unasked, the next look tries again.
      if (!asked.unasked && !asked.quiet) deps.toast(`Could not open the map: ${messageOf(error)}`, true);
      map.layerList.renderEmpty();
      return false;
    } finally {
      st.opening--;
    }
  }

  async function saveFirst(path: string): Promise<void> {
    if (path !== st.path && st.saving && st.saving === hanging) return;
    await (path === st.path ? saveAll() : Promise.race([saveAll(), pause(SAVES_WITHIN_MS)]));
    hanging = st.saving;
  }

  /** Also what its user changes while a save is on its way, until one fails. */
  async function saveAll(): Promise<void> {
    let file: MapFile;
    await st.saving;
    do {
      ({ file } = st); // each save that succeeds puts another one there
      await map.saving.flush();
    } while (st.unsaved && file !== st.file);
  }

  /** The store's map, or null when a change made while it was read has to stay. */
  async function read(path: string, { unasked }: Asked, isLatest: () => boolean): Promise<OpenAnswer | null> {
    for (;;) {
      const { edits, file } = st;
      const answer = await deps.apiJSON<OpenAnswer>(`deedmap?path=${encodeURIComponent(path)}`);
      if (!isLatest() || (edits === st.edits && file === st.file && !st.saving)) return answer;
      // The map on screen was changed meanwhile: the answer would undo that.
      await saveFirst(path);
      if (answer.path !== st.path) return answer;
      if (st.unsaved) return unasked ? null : answer;
    }
  }

  function show(
    { path, dir, mtime, writable, doc, files, version, unsaved }: OpenAnswer,
    { view: asked, unasked }: Asked,
  ): void {
    const another = path !== st.path;
    doc.layers = [...listed(doc.layers)];
    const file = unsaved ?? newFile(mtime);
    Object.assign(st, { path, doc, file, savedEdits: st.edits, dir, fileWritable: !!writable });
    if (unsaved) st.edits++;
    else noteHeld(doc, { unasked });
    st.files = new Map([...(another ? [] : st.files), ...Object.entries(files ?? {})]); // Undo may bring a removed layer back
    deps.onVersion?.(path, version);
    if (another) forgetOldMap();
    // Turned on while the map was read, or the last map was changed meanwhile.
    if (!unasked && (another || map.lotEditor?.on)) map.lotEditor?.reset();
    CorvaneUnits.setProject(doc.units ?? null);
    if (st.viewOnly) recordVisibility(st);
    rememberMap(path);

    const view =
      usable(asked) ?? (another ? (usable(recall<MapView | null>(`view:${path}`, null)) ?? written(doc)) : null);
    if (view) st.view = view;
    // Where the last map was looked at would tell where another client's land lies.
    else if (another) Object.assign(st, { view: { e: 0, n: 0, k: st.view.k }, fitPending: { onlyDrawings: false } });

    els.mapTitle.textContent = els.mapTitle.title = titleOf(doc, path);
    map.changes.syncWritable();
    map.renderAll();
    if (unasked) {
      map.lotEditor?.reread();
      map.saving.tellBack();
    }
    for (const layer of doc.layers) void map.loading.ensureLoaded(layer);
    // The lots are here at once; a sheet may take seconds, and the last one fits the map again.
    if (st.fitPending) map.viewing.fit(st.fitPending.onlyDrawings);
    deps.onOpen?.(path, titleOf(doc, path));
    if (unsaved) void map.saving.flush();
    watch();
  }

  /**
   * What the store has, to tell the user's changes from others'. A town's map takes a while to go through, so it is drawn
   * first; whoever changes it even before that gives way, should somebody else have changed it too. Not where others'
   * changes came into the open map: its user is at work, and so are they.
   */
  function noteHeld(doc: MapDoc, { unasked }: Asked): void {
    const { edits, file } = st;
    const note = () => {
      if (st.file === file && st.edits === edits) file.held = allMarksOf(doc);
    };
    if (unasked || shapesOf(doc) < MANY_SHAPES) note();
    else setTimeout(note, NOTE_AFTER_MS);
  }

  function forgetOldMap(): void {
    map.picks.cancel();
    map.hover.set(null);
    map.hover.closeCard();
    Object.assign(st, { saving: null, preview: null, sel: null, hover: null, place: null, unlocked: null });
    Object.assign(st, { pendingDelete: null, pendingUnlock: null });
    st.cache.clear();
    map.loading.letGo();
    map.placing.renderBar();
  }

  // Without a view asked for, the map keeps the one it has by the time the answer is there.
  const reopen = () => (st.opening ? Promise.resolve(false) : open(st.path, { unasked: true }));

  /** Another window, or the agent, may write the map's file. */
  function watch(): void {
    clearTimeout(poll);
    poll = setTimeout(() => void check().finally(watch), POLL_MS);
  }

  async function check(): Promise<void> {
    const { path } = st;
    if (!path || !st.shown || els.root.ownerDocument.hidden || st.place || !clean()) return;
    const meta = deps.apiJSON<StoredMap>(`deedmap?meta=1&path=${encodeURIComponent(path)}`);
    const answer = await meta.catch(() => null);
    if (!answer || path !== st.path || answer.mtime === st.file.base || st.place || !clean()) return;
    if (await reopen()) map.setStatus("Updated", "ok");
  }

  const clean = () => !st.unsaved && !st.uploading && !st.opening;

  return { open, reopen } satisfies Opening;
}

/** How many monuments, lines, lots and the like its layers list. */
const shapesOf = ({ layers }: MapDoc): number =>
  layers
    .flatMap((layer) => Object.values(layer))
    .reduce<number>((sum, value) => sum + (Array.isArray(value) ? value.length : 0), 0);

const titleOf = (doc: MapDoc, path: string) => doc.title || baseName(path);

/** A view that can be drawn. What was stored or asked for may be anything. */
function usable(view: MapView | null | undefined): MapView | null {
  if (!view || ![view.e, view.n, view.k].every(Number.isFinite) || view.k <= 0) return null;
  return { e: view.e, n: view.n, k: view.k };
}

const written = ({ view }: MapDoc): MapView | null =>
  usable(view && { e: view.e || 0, n: view.n || 0, k: view.scale || 1 });
