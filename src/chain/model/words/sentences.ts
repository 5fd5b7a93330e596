/** Where a deed's sentences end. Deeds are full of short words and initials, whose periods end none. */

const SHORT = [
  "[a-z]", // an initial, "U. S.", "p."
  // First names, and what stands before or after a name.
  "wmm?|chas|jas|geo|thos|jno|benj|saml|robt|edw|richd|danl|jos|nathl|fredk|alex|eliz",
  "mr|mrs|ms|messrs|dr|rev|hon|capt|col|gen|maj|lt|gov|esq|jr|sr|al|als|ux|vir|dec'?d|exr|exrx|admr|admx|atty",
  "co|inc|corp|ltd|bros|assoc|cty|mass|conn|penn|penna",
  // Where a record is, and when it was made.
  "bk|lib|vol|pg|pp|fol|no|nos|doc|inst|sec|reg",
  "jany?|feby?|mar|apr|jun|jul|aug|sept?|oct|nov|dec",
  "mt|st|ave|rd|ln|rte",
].join("|");
const AFTER_SHORT = new RegExp(`(?:^|[^a-z0-9])(?:${SHORT})$`, "i");

/** With these a deed goes on to its next clause, whatever stands before them: "land of Howe Co. Being the same…". */
const OPENS =
  /^\s+(?:the|this|these|said|all|being|beginning|bounded|excepting|reserving|meaning|containing|together|subject|thence|also)\b/i;

/**
 * The text's sentences. A semicolon ends one where a capital follows; with `clauses`, it always parts two. Their marks and
 * the space between them stay, so that together they are the text.
 */
export function sentencesOf(text: string, clauses = false): string[] {
  const sentences: string[] = [];
  let from = 0;
  for (const { 0: mark, index } of text.matchAll(/[.;](?=\s)/g)) {
    const after = index + 1;
    const capital = /^\s+[A-Z]/.test(text.slice(after, after + 20));
    const ends = mark === ";" ? clauses || capital : capital && endsSentence(text, index);
    if (!ends) continue;
    sentences.push(text.slice(from, after));
    from = after;
  }
  return [...sentences, text.slice(from)];
}

function endsSentence(text: string, period: number): boolean {
  return (
    !AFTER_SHORT.test(text.slice(Math.max(0, period - 12), period)) || OPENS.test(text.slice(period + 1, period + 20))
  );
}

/** Land that a deed leaves out of its grant, or rights over it that it keeps. */
const LEFT_OUT = "except(?:ing|ed|ions?)?|reserv(?:ing|ed|ations?)|exclud(?:ing|ed)|saving";
const SET_APART = new RegExp(
  `\\b(?:${LEFT_OUT}|bounded|abutting|adjoining|(?<!\\bsame\\s)land\\s+(?:of|described|conveyed))\\b`,
  "i",
);

/** Whether what follows the text is only set apart, as after "excepting the lot of J. Roe described in". */
export function setsApart(text: string): boolean {
  return SET_APART.test(sentencesOf(text, true).at(-1)!);
}

/** From here to its end, a clause speaks of other land than the deed grants, or of rights alone. */
const TO_ITS_END = `\\b(?:${LEFT_OUT}|subject\\s+to|right\\s+of\\s+way|easement)\\b.*`;
/** "With all easements thereto belonging |, situated on …" comes back to the land. */
const RIGHTS = `\\b(?:rights\\s+of\\s+way|easements)\\b.*?(?=,\\s+(?:situated?|lying|located)\\b|${TO_ITS_END}|$)`;
const NOT_GRANTED = new RegExp(`${TO_ITS_END}|${RIGHTS}`, "gis");
const IS_LEFT_OUT = /\b(?:is|are|being|hereby)\s+(?:\w+\s+)?(?:excepted|reserved|excluded)\b/i;

/** The words for the land that a deed grants, without what it excepts: "…; excepting the lot south of Elm Street". */
export function grantedWords(text: string): string {
  const granted = (clause: string) => (IS_LEFT_OUT.test(clause) ? "" : clause.replace(NOT_GRANTED, ""));
  return sentencesOf(text, true).map(granted).join("\n");
}
