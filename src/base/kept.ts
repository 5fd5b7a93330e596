/**
 * What the browser keeps for the page. Its storage may be off, full or damaged: it then reads as empty, and nothing here
 * throws. `where` is asked at each use, for even naming a forbidden storage fails.
 */
type Where = () => Storage;

const device: Where = () => localStorage;

function tried<T>(ask: () => T, otherwise: T): T {
  try {
    return ask();
  } catch {
    return otherwise;
  }
}

/** The browser refuses the page its storage. A full one only takes nothing more. */
export const isStorageOff = (): boolean => tried(() => !device(), true);

export const keptText = (key: string, where = device): string | null => tried(() => where().getItem(key), null);

/** Null forgets the key. False when the storage refuses. */
export const keepText = (key: string, text: string | null, where = device): boolean =>
  tried(() => {
    if (text === null) where().removeItem(key);
    else where().setItem(key, text);
    return true;
  }, false);

export const keptKeys = (): string[] =>
  tried(() => Array.from({ length: device().length }, (_, i) => device().key(i) ?? ""), []);

/** The key's JSON value, or `otherwise` where nothing readable is kept. */
export function kept<T>(key: string, otherwise: T, where = device): T {
  const text = keptText(key, where);
  return text === null ? otherwise : tried(() => JSON.parse(text) as T, otherwise);
}

export const keep = (key: string, value: unknown, where = device): boolean =>
  keepText(key, JSON.stringify(value), where);

export const forget = (key: string, where = device): boolean => keepText(key, null, where);
