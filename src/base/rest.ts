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
