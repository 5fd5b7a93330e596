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

/** Takes one step after another until `step` says that it was the last, in turns short enough for a page in use. */
export async function inTurns(step: () => boolean): Promise<void> {
  for (;;) {
    const end = performance.now() + TURN_MS;
    while (performance.now() < end) if (step()) return;
    await nextTurn();
  }
}
