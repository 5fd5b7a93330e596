/** Rounds halves away from zero on the number as written, where `toFixed` makes 1.005 into 1.00. */
export const decimals = (value: number, count: number): string =>
  value.toLocaleString("en-US", { minimumFractionDigits: count, maximumFractionDigits: count, useGrouping: false });

/** The same with commas between thousands. */
export const grouped = (value: number, count = 0): string =>
  value.toLocaleString("en-US", { minimumFractionDigits: count, maximumFractionDigits: count });
