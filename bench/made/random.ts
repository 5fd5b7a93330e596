/** Chance that falls the same way in every run. */
export interface Chance {
  /** From 0 up to, but not, `below`. */
  number(below: number): number;
  whole(below: number): number;
  one<T>(of: readonly T[]): T;
  /** True in one case of so many. */
  oneIn(cases: number): boolean;
}

export function chanceFrom(seed: number): Chance {
  let state = seed;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const whole = (below: number) => Math.floor(next() * below);
  return {
    number: (below) => next() * below,
    whole,
    one: (of) => of[whole(of.length)]!,
    oneIn: (cases) => whole(cases) === 0,
  };
}
