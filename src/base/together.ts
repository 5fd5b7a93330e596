/** "Ann Roe, Ben Roe and Cal Fox". */
export const together = (names: readonly string[]): string =>
  [names.slice(0, -1).join(", "), ...names.slice(-1)].filter(Boolean).join(" and ");
