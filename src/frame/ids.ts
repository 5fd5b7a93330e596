let count = 0;

/** An element id that no other element of the page has. */
export const newId = (prefix: string): string => `${prefix}${++count}`;
