/** What some work gives, or the other value where it throws: a text is no address, or a page has just gone. */
export function tried<T, O = undefined>(work: () => T, otherwise = undefined as O): T | O {
  try {
    return work();
  } catch {
    return otherwise;
  }
}

export const isDone = (work: Promise<unknown>): Promise<boolean> =>
  work.then(
    () => true,
    () => false,
  );
