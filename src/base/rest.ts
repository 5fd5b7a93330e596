let start: Promise<void> = Promise.resolve();

/** The page is starting until the function that comes back is called. */
export function beginStart(): () => void {
  let end = () => {};
  start = new Promise((resolve) => {
    end = resolve;
  });
  return end;
}

/** Resolves once the page shows what it was opened for. Whatever that doesn't need is loaded afterwards. */
export const atRest = (): Promise<void> => start;

/**
 * Code that a save needs, fetched once the page rests: a server that was updated since has only the code of its new page,
 * and what was typed into the old one must still be saved.
 */
export function fetchedAtRest<Part>(fetchPart: () => Promise<Part>): () => Promise<Part> {
  void atRest()
    .then(fetchPart)
    .catch(() => {}); // said when it is asked for
  return fetchPart;
}
