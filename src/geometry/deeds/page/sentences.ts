/** Their full stop ends no sentence: "LAND OF CHAS. HOWE", "the cor. Main and Elm", "12 deg. East". */
const SHORT = new Set(
  (
    "north south east west capt doct messrs chas thos benj robt saml danl richd edwd fredk nathl alexr andw eliz margt bros corp assn dept mass conn penn penna " +
    "dist sect subd cor prop blvd hwys conc exist approx deg degs min mins sec secs nos vols chs lks vrs brs mkd"
  ).split(" "),
);

/** Where a line's sentences begin, but the first. The stops in "Geo. Howe" and "S. 10 E." end none. */
export const sentenceStarts = (line: string): number[] =>
  [...line.matchAll(/(\p{L}+|\d)["”)]?\.["”)]?\s+/gu)].flatMap(({ 0: words, 1: last = "", index }) => {
    const isLong = last.length > (/^\p{Lu}/u.test(last) ? 3 : 2);
    const next = index + words.length;
    const isBearings =
      /^[EW]$/.test(last) &&
      /\d\W{0,3}$/.test(line.slice(Math.max(index - 4, 0), index)) &&
      /^[NS]\W*\d/.test(line.slice(next)); // "… is N 89° W. | N 10° E"
    return /\d/.test(last) || isBearings || (isLong && !SHORT.has(last.toLowerCase())) ? [next] : [];
  });
