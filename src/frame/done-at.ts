/** When the hand did it, by the page's clock: a busy page hears of it later, and each window counts from its own opening. */
export function doneAt({ view, timeStamp }: UIEvent): number {
  const lateBy = (view ?? window).performance.now() - timeStamp;
  return performance.now() - lateBy;
}
