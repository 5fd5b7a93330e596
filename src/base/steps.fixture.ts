/**
 * How often a run looks something up, and how many letters it hands to its patterns: what it costs on every machine alike,
 * however busy. What a single pattern does within its letters isn't seen.
 */
export function stepsOf(run: () => unknown): number {
  const { get } = Map.prototype;
  const { exec } = RegExp.prototype;
  let steps = 0;
  Map.prototype.get = function (key) {
    steps++;
    return get.call(this, key);
  };
  RegExp.prototype.exec = function (text) {
    const start = this.global || this.sticky ? this.lastIndex : 0;
    const found = exec.call(this, text);
    steps += (found ? found.index + found[0].length : text.length) - start;
    return found;
  };
  try {
    run();
  } finally {
    Map.prototype.get = get;
    RegExp.prototype.exec = exec;
  }
  return steps;
}
