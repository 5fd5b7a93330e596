import { anyOf } from "../words/phrases";

const MONTH = String.raw`(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)\p{L}*\.?`;
const CONTINUED = String.raw`cont(?:inued\b|'d\b|\.)\)?`;
/** What stands at a page's head and foot, and in the stamps on it. */
const MARKS = new RegExp(
  [
    // "O.R. BK 4432", "PG 118", "Document No. 14", "DEED RECORD NO. 44", "Council Bill # 118-2009"
    String.raw`(?:${anyOf("o.r, o. r, or, o r, deed, official record(s), council, city, public, agenda")}\W*)?${anyOf(
      "book, bk, page(s), pg, vol, volume, liber, folio, doc, document, instrument, inst(r), record, sheet, file, order, ord, ordinance, resolution, bill, " +
        "chapter, chap, law, stat, laws of, item, job, project, case, form, rev, commitment, policy, title, apn, tax map, permanent parcel, h.b, s.b, s. b, h. b",
    )}[\s.:#-]*(?:(?:no|number)\b[\s.:]*)?\d(?:-?(?!pa?ge?\b)\w)*(?:pa?ge?\W*\d+|(?:\s+of\s+|/)\d+)*`,
    String.raw`\b\d+\s+stat\b\.?(?:\s+\d+)?`, // "78 STAT. 412"
    String.raw`\bor\s+\d+\s*/\s*\d+|\bo\.r\.\s*\d+\s+p\.\s*\d+`, // "OR 1204/88", "O.R. 1204 P. 88"
    String.raw`\b(?:no\.\s*)?\d{1,3}\s+of\s+\d{1,3}\b|\bno\.\s*\d+\s*(?=/|$)`, // "2 of 3"
    String.raw`(?:\b\d{4,8}-\d{5,}|\b\d{9,}|#\s*\d{3,})\b`, // "2014-0031187", "200411190019283"
    String.raw`\b\d{1,4}-\d{2,4}(?=\s+page\b)`, // "312-08 | Page 2"
    String.raw`\b(?:(?:passed|adopted|approved|effective|dated?)[\s:]+)?(?:(?:mon|tues|wednes|thurs|fri|satur|sun)day,?\s+)?${MONTH}[\s-]+\d{1,2}[\s,-]+\d{4}\.?`, // "Passed April 14, 2008."
    String.raw`\b\d{1,2}/\d{1,2}/\d{2,4}\b|\b\d{1,2}:\d\d(?::\d\d)?(?:\s*[ap]\.?m?\b)?`,
    String.raw`(?:\b(?:fees?|f|total)\W*)?\$\s?\d[\d,.]*`, // "F: $44.00"
    String.raw`(?:\p{L}:)?\\.*|[^\s.]{1,80}\.(?:docx?|pdf|dwg|wpd)\b`, // "C:\Jobs\14-118\Parcel A.doc"
    String.raw`\b(?:https?://|www\.)\S+|\bfax\b|\+?\b\d{3}[ .-]?\d{3}[ .-]\d{4}\b|\+\d{7,}|\b[ptf][.-]\d{2,3}(?:/\d+)?\b`, // a fax's head
    anyOf("(unofficial|certified|official) copy"), // across the page
    String.raw`(?:\bgrant\p{L}+['’]?s?['’]?\s+)?\binitials:?[ \t_]+`, // "Initials: ____"
    String.raw`\b(?:introduced\s+)?by:?\s+(?:council|alder)\p{L}*.*`,
    String.raw`${anyOf("legal description, exhibit, schedule")}[\s"“”\w]{0,5}\W+${CONTINUED}`, // "Legal Description (continued)"
    String.raw`${anyOf("legal description, exhibit, schedule")}[\s"“”\w]{0,5}[\s,–-]+(?=page\W)`, // "Exhibit "B" - | Page 2"
    String.raw`\bschedule\W+[ac]\b["”'’]?(?:\W+(?:legal\s+)?description\b)?`,
    String.raw`\bexhibit\W+a\b["”'’]?`, // "Exhibit "B"" can begin another lot
    String.raw`\(?${CONTINUED}\s+(?:on|from)\s+(?:the\s+)?(?:next|following|previous|preceding|other)?\s*(?:page|side)\s*\d*\)?|\(${CONTINUED}`,
    anyOf("page one|two|three|four|five"),
  ].join("|"),
  "giu",
);

/** "The City Record", "LEGAL NOTICES", "Proceedings of the Board": nothing but such a paper's name. */
const PAPER = new RegExp(
  anyOf(
    "record, recorded, recording, filed, received, recorder, clerk, auditor, digitized, attorneys, surveying, engineering, office, news, " +
      "advertisements, laws, acts, resolves, minutes of the, gazette, journal, bulletin, register, notices, proceedings, legislation, ordinance(s), resolution(s), council, meeting, session",
  ),
  "i",
);
const NAME = /^(?:\s*(?:\p{Lu}[\p{L}.'’]*|of|the|and|for|in|at|by|record|&)(?![\p{L}.]))+\s*$/u;
const SAYS_MORE = new RegExp(anyOf("thence, north*, south*, east*, west*, n, s, e, w, beginning"), "i");

const CALLS = /\d (?:feet|ft|rods|poles|chains)\b|\d['′’]/;

/** Whether a line belongs to the page: "BK 4432 PG 118", "- 2 -", "14   The City Record   May 4, 1988". */
function isOfPage(line: string, before: string, next: string): boolean {
  if (/^\s*[-–—~•]\s*\d+\s*[-–—~•]\s*$/.test(line)) return true;
  if (CALLS.test(line)) return false; // most lines
  const rest = line.replace(MARKS, " ");
  const isMarked = rest !== line;
  if (!isMarked && !PAPER.test(line)) return false;
  const words = rest.replace(/[^\p{L}.'’&]+/gu, " ").replace(/^[\s.]+|[\s.]+$/g, "");
  const endsInLength = /\d\W*$/.test(line) && UNIT.test(next) && !NUMBER.test(before); // "May 25, 1881, 136⏎feet to the …"
  if (!words) return isMarked && !endsInLength;
  const isHead = isMarked || /\s/.test(words) || (/^\p{Lu}{5,}$/u.test(words) && /\p{Ll}/u.test(before + next)); // "… along the⏎ORDINANCES⏎southerly line …"
  return isHead && NAME.test(words) && PAPER.test(line) && !SAYS_MORE.test(words);
}
const NUMBER = new RegExp(
  String.raw`(?:\d|${anyOf(
    "one, two, three, four, five, six, seven, eight, nine, ten, eleven, twelve, *teen, twenty, thirty, forty, fifty, sixty, seventy, eighty, ninety, hundred",
  )})\W*$`,
  "i",
);
const UNIT = new RegExp(
  String.raw`^\s*(?:['"°’”]|${anyOf("feet, ft, rods, poles, perches, chains, links, varas, degrees, deg")})`,
  "i",
);

/** The text without the lines of a page's head and foot, and the blank ones around them. */
export function withoutPageMarks(text: string): string {
  const kept: string[] = [];
  let isBehind = false;
  const lines = text.split("\n");
  for (const [i, line] of lines.entries()) {
    const isBlank = !line.trim();
    if (!isBlank && isOfPage(line, kept.findLast((one) => one.trim()) ?? "", lines[i + 1] ?? "")) {
      while (kept.length && !kept.at(-1)!.trim()) kept.pop();
      isBehind = true;
    } else if (!isBlank || !isBehind) {
      kept.push(line);
      isBehind = false;
    }
  }
  return kept.join("\n");
}
