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
