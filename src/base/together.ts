/** "Ann Roe, Ben Roe and Cal Fox". */
export const together = (names: readonly string[]): string =>
  [names.slice(0, -1).join(", "), ...names.slice(-1)].filter(Boolean).join(" and ");

const MOST_NAMED = 4;

/** Of many, only the first are named: "Ann Roe, Ben Roe, Cal Fox, Eve Poe and 12 more". */
export const togetherInShort = (names: readonly string[]): string => {
  const more = names.length - MOST_NAMED;
  return together(more > 1 ? [...names.slice(0, MOST_NAMED), `${more} more`] : names);
};
