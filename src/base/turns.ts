/** Lets the page answer and paint before a long work goes on. Out of sight, a timer would make it wait a second. */
export const nextTurn = (): Promise<void> =>
  new Promise((goOn) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      goOn();
    };
    port2.postMessage(null);
  });

const TURN_MS = 8;

/** For a long loop, to be awaited after each step: it waits for the next turn once this one has lasted long enough. */
export function shortTurns(): () => Promise<void> {
  let end = performance.now() + TURN_MS;
  return async () => {
    if (performance.now() < end) return;
    await nextTurn();
    end = performance.now() + TURN_MS;
  };
}

/** Takes one step after another until `step` says that it was the last, in turns short enough for a page in use. */
export async function inTurns(step: () => boolean): Promise<void> {
  const othersTurn = shortTurns();
  while (!step()) await othersTurn();
}
