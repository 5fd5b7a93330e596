import { counted, together } from "../../base";
import type { DxfEntity } from "../state";
import type { DxfRecords } from "./records";
import { nameKey, plainWords } from "./words";

const FROZEN = 1;
/** The sheet of paper itself, among the windows on it that show the plan. */
const SHEET = 1;
const MOST_NAMES = 5;

/** What a drawing program doesn't show. The map shows it all the same: maps that people have rely on it. */
export function hiddenParts() {
  const off = new Set<string>();
  const frozen = new Set<string>();
  const byHandle = new Map<string, string>();
  /** Those that no window of the plan shows; null without one. */
  let unseen: Set<string> | null = null;
  const unseenObjects = new Set<DxfEntity>();

  function readLayer(record: DxfRecords): void {
    const name = nameKey(record.text(2) ?? "");
    byHandle.set(record.text(5) ?? name, name);
    if ((record.integer(62) ?? 0) < 0) off.add(name);
    if ((record.integer(70) ?? 0) & FROZEN) frozen.add(name);
  }

  function readWindow(record: DxfRecords): void {
    if (record.integer(69) === SHEET || record.integer(68) === 0) return; // that one is switched off itself
    const own = new Set<string>();
    record.each((code, place) => {
      // By their handles; the oldest files name them.
      if (code === 331 || code === 341 || code === 1003) own.add(record.textAt(place));
    });
    unseen = unseen ? new Set([...unseen].filter((layer) => own.has(layer))) : own;
  }

  /** One that is switched off by itself: the first that the map draws of it. */
  const hideObject = (object: DxfEntity) => void unseenObjects.add(object);

  /** Says what of it shows on the map. */
  function words(entities: readonly DxfEntity[], itemsOf: (block: string) => readonly DxfEntity[]): string | undefined {
    for (const layer of unseen ?? []) frozen.add(byHandle.get(layer) ?? nameKey(layer));
    if (!off.size && !frozen.size && !unseenObjects.size) return undefined;
    const isFrozen = (layer: string) => frozen.has(nameKey(layer));
    const shown = new Set<string>();
    let objects = 0;
    for (const entity of entities) {
      const { layer } = entity;
      const isHidden = unseenObjects.has(entity);
      if (isHidden) objects++;
      if (entity.type !== "insert") shown.add(layer);
      else
        for (const item of itemsOf(entity.name)) {
          shown.add(item.layer === "0" ? layer : item.layer); // what lies on layer 0 is on that of the reference
          if (isFrozen(layer)) shown.add(layer);
          if (!isHidden && unseenObjects.has(item)) objects++;
        }
    }
    const names = [...shown].filter((layer) => off.has(nameKey(layer)) || isFrozen(layer)).map(plainWords);
    const { length } = names;
    const count = length + objects;
    if (!count) return undefined;
    if (length > MOST_NAMES + 1) names.splice(MOST_NAMES, length, `${length - MOST_NAMES} more`);
    const what = [...(length ? [`${length} of its layers`] : []), ...(objects ? [counted(objects, "object")] : [])];
    const [are, show] = count > 1 ? ["are", "show"] : ["is", "shows"];
    const which = length ? `: ${together(names)}` : "";
    return `${together(what)} ${are} switched off in the drawing, and ${show} here all the same${which}.`;
  }

  return { readLayer, readWindow, hideObject, words };
}
