/**
 * The milliseconds that a test's own process computes for, whatever else the machine does meanwhile. Of several runs the
 * quickest counts: the others were held up.
 */
export function cpuTime(run: () => unknown, runs = 1): number {
  const times = Array.from({ length: runs }, () => {
    const before = process.cpuUsage();
    run();
    const { user, system } = process.cpuUsage(before);
    return (user + system) / 1000;
  });
  return Math.min(...times);
}
