/** Small numbers as deeds write them: a pattern's source for one word, and what each is worth. */
export const NUMERAL =
  "an?|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|thirteen|fourteen|fifteen|sixteen|seventeen|eighteen|nineteen|twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety";

export const WORTH: ReadonlyMap<string, number> = new Map(
  NUMERAL.split("|").map((word, at) => [word, at < 20 ? at : 10 * (at - 18)]),
);
