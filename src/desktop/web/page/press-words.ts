// What the buttons and links of search sites say, each phrase a whole label. Arrows and brackets around it don't count.

const label = (pattern: string, flags = "i"): RegExp => new RegExp(`^\\W*(?:${pattern})\\W*$`, flags);

const WHAT = "records?|documents?|deeds?|property|properties|parcels?|plans?";

export const SEARCH = label(
  `(?:(?:new|start\\s+a(?:\\s+new)?|refine|modify|edit|change|revise)\\s+)?(?:search|find)(?:\\s+(?:again|now|${WHAT}|by\\s[a-z\\s]{2,24}))?`,
);

export const GO = label("go|look\\s*up");

export const TURNS = label(
  "(?:go\\s+to\\s+)?(?:the\\s+)?(?:next|previous|prev|first|last)(?:\\s+(?:page|results?|records?|set))?|(?:show|load|view|see)\\s+more(?:\\s+results)?|more\\s+results",
);

const ROWS = "results|rows|records|items";

export const ORDER = label(
  [
    "(?:sort|order|sorted|ordered)\\s+(?:by|order|on)\\b[\\w\\s:,/-]{0,30}",
    "sort(?:\\s*:[\\w\\s,/-]{1,30})?",
    "order\\s*:\\s*(?:newest|oldest|ascending|descending|a\\s*-\\s*z|z\\s*-\\s*a)[\\w\\s-]{0,20}",
    "ascending|descending|newest\\s+first|oldest\\s+first",
    `(?:\\d{1,3}\\s+)?(?:(?:${ROWS})\\s+)?per\\s+page`,
    `(?:show|view|display)\\s+\\d{1,3}(?:\\s+(?:${ROWS}))?(?:\\s+per\\s+page)?`,
  ].join("|"),
);

/** Lower case alone: "Page 2" may as well be a document's own page. */
export const NUMBER = /^(?:\W*(?:(?:go\s+to\s+)?page\s*\d{1,5}|\d{1,5})\W*|\W*(?:[<>«»‹›]{1,3}|\.{3}|…)\W*)$/;

export const BACK = label(
  "back|go\\s+back|(?:back|return|go\\s+back)\\s+to\\s+(?:(?:the|your)\\s+)?(?:search(?:\\s+(?:results?|form|page))?|results?(?:\\s+list)?|list|index|previous\\s+page|start|home|top)|start\\s+over",
);

const TOKEN =
  /^(?:\d{1,5}|[<>«»‹›…]{1,3}|\.{2,3}|[-–:]|pages?|of|next|previous|prev|first|last|go|to|results?|showing|show|per|rows|records|items|view|sort|by)$/i;

const piecesOf = (text: string): string[] => text.split(/[\s,·•/|]+/).filter(Boolean);

/** Nothing but what a pager says, in at least so many pieces. */
export function tokens(text: string, least = 1): boolean {
  const pieces = piecesOf(text);
  return pieces.length >= least && pieces.every((piece) => TOKEN.test(piece));
}
