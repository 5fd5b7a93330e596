const MB = 1_000_000;

/** How far the process grew since it was last asked, at its largest. */
export function watchMemory() {
  const now = () => process.memoryUsage.rss() / MB;
  let [before, most] = [now(), 0];
  return {
    look<T>(value: T): T {
      most = Math.max(most, now());
      return value;
    },
    taken(): number {
      const taken = most - before;
      [before, most] = [now(), 0];
      return taken;
    },
  };
}
