/**
 * What a change costs the page until it is on the screen: the change itself, and the whole frame that shows it with its
 * layout and painting. Waiting for the next frame isn't counted.
 */
export function frameTime(change: () => void): Promise<number> {
  return new Promise((resolve) => {
    let frameBegan = 0;
    const { port1, port2 } = new MessageChannel();
    requestAnimationFrame(() => {
      frameBegan = performance.now(); // asked for first, so the views' own work comes after it
      port1.postMessage(null); // comes once the frame is painted
    });
    const began = performance.now();
    change();
    const changed = performance.now() - began;
    port2.onmessage = () => {
      port1.close();
      resolve(changed + performance.now() - frameBegan);
    };
  });
}

export const quiet = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));
