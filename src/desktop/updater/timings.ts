/** In milliseconds. A copy run from its sources may set each, so that it can be watched at work. */
export interface Timings {
  first: number;
  every: number;
  feed: number;
  stall: number;
  download: number;
  note: number;
}

const MINUTE = 60_000;

const USUAL: Timings = {
  first: MINUTE / 2,
  every: 360 * MINUTE,
  feed: MINUTE,
  stall: 2 * MINUTE,
  download: 180 * MINUTE,
  note: 3 * 1440 * MINUTE,
};

export function timingsOf(env: (name: string) => string | undefined): Timings {
  const given = Object.entries(USUAL).map(([name, usual]) => {
    const text = env(`CORVANE_UPDATE_${name.toUpperCase()}_MS`);
    const value = text?.trim() ? Number(text) : Number.NaN;
    return [name, Number.isFinite(value) && value >= 0 ? value : usual];
  });
  return Object.fromEntries(given);
}
