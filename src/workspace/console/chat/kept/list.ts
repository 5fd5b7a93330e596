import { listOf } from "../../../../base";
import type { HostSettings } from "../../types";

/**
 * Records that outlive the page and belong to no chat, each by its id. What the browser has no room for lasts as long as
 * the page.
 */
export function keptList<T extends { id: string }>(settings: Pick<HostSettings, "get" | "set" | "del">, key: string) {
  let unkept: readonly T[] | null = null;
  const all = (): readonly T[] => unkept ?? (listOf(settings.get<unknown>(key, [])) as T[]);
  const others = (id: string) => all().filter((one) => one.id !== id);

  function keep(records: readonly T[]): void {
    if (!records.length) settings.del(key);
    unkept = records.length && !settings.set(key, records) ? records : null;
  }

  return {
    all,
    keep,
    put: (one: T): void => keep([...others(one.id), one]),
    drop: (id: string): void => keep(others(id)),
  };
}
