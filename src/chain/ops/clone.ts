/** A deep copy, exactly as the file would give it back: a field given as undefined is one that wasn't given. */
export function clone<T>(value: T): T {
  return JSON.parse(JSON.stringify(value));
}
