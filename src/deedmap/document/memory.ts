// What this computer remembers of the map window. Storage may be off or full: then it remembers nothing.

export function recall<T>(key: string, otherwise: T): T {
  try {
    const text = localStorage.getItem(`corvane.dm.${key}`);
    return text === null ? otherwise : (JSON.parse(text) as T);
  } catch {
    return otherwise;
  }
}

export function remember(key: string, value: unknown): void {
  try {
    localStorage.setItem(`corvane.dm.${key}`, JSON.stringify(value));
  } catch {
    // The window works as well without.
  }
}
