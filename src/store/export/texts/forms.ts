/**
 * The forms of text files that an export carries, each scrubbed so that whoever reads the form still can: a code that
 * begins with a backslash is no folder, and a deed's call keeps what its line is drawn from.
 */
import { extensionOf, isRecord } from "../../../base";
import type { Scrub } from "../scrub";
import { withoutSecrets } from "../secrets";
import { scrubMtext, scrubRtf } from "./marked";

type Form = (text: string, scrub: Scrub) => string;

/** How a file of this name is scrubbed; undefined where it is no text. */
export function formOf(path: string): Form | undefined {
  return FORMS.find(([endings]) => endings.split(" ").includes(extensionOf(path)))?.[1];
}

const FORMS: readonly [endings: string, form: Form][] = [
  ["txt text md markdown csv tsv log prj pnezd penzd xyz xml html htm kml gpx gml svg yaml yml ini eml", scrubPlain],
  ["json geojson", scrubJson],
  ["descdraw", scrubDrawing],
  ["dxf", scrubDxf],
  ["rtf", scrubRtf],
];

/** A picture inside a page would be spoilt by any letter taken out of it. */
const PICTURE = /(;base64,[\w+/=]+)/;

function scrubPlain(text: string, scrub: Scrub): string {
  return text
    .split(PICTURE)
    .map((part, at) => (at % 2 ? part : scrub(part)))
    .join("");
}

/** Each text on its own, so that the rest stays as it was written, to the last digit. */
function scrubJson(text: string, scrub: Scrub): string {
  let name = "";
  return text.replace(/"((?:[^"\\]|\\.)*)(?:"(\s*:)?|$)/gs, (all: string, inside: string, colon?: string) => {
    let words: string;
    try {
      words = JSON.parse(`"${inside}"`);
    } catch {
      return scrub(all);
    }
    if (colon) name = words;
    const isSecret = !colon && hidesBehind(name, words);
    const scrubbed = isSecret ? "(removed)" : scrubPlain(words, scrub);
    return scrubbed === words ? all : JSON.stringify(scrubbed) + (colon ?? "");
  });
}

/** Whether the value is a secret by its name: "password". */
function hidesBehind(name: string, value: string): boolean {
  const pair = `${name}: "${value.replace(/["\r\n]/g, " ")}"`;
  return withoutSecrets(pair) !== pair;
}

/** What a deed's drawing is made from, beside its calls. */
const DRAWN_FROM = new Set(["descdraw", "id", "from", "to", "start", "lines", "units", "variation"]);

/** A drawing holds the deed's words beside its reader's notes, so each text in it goes as a quote. */
function scrubDrawing(text: string, scrub: Scrub): string {
  const walk = (value: unknown, key: string, isCall: boolean): unknown => {
    if (Array.isArray(value)) return value.map((entry) => walk(entry, key, isCall));
    if (isRecord(value)) {
      const entries = Object.entries(value).map(([name, inner]) => [
        name,
        walk(inner, name, isCall || name === "call"),
      ]);
      return Object.fromEntries(entries);
    }
    const isKept = typeof value !== "string" || (isCall ? key !== "note" : DRAWN_FROM.has(key));
    return isKept ? value : scrub(value, "quote");
  };
  try {
    const drawing = JSON.parse(text.replace(/^\uFEFF/, ""));
    const scrubbed = walk(drawing, "", false);
    return JSON.stringify(scrubbed) === JSON.stringify(drawing) ? text : `${JSON.stringify(scrubbed, null, 2)}\n`;
  } catch {
    return scrub(text); // no drawing that could be shown, but its words go all the same
  }
}

/** The entities whose words have formatting codes between them. */
const MARKED = /^(?:MTEXT|DIMENSION|MULTILEADER|ACAD_TABLE)$/;

/** A CAD drawing is pairs of lines: what the next line holds, by number, and the thing itself. */
function scrubDxf(text: string, scrub: Scrub): string {
  // A plan's own words stay: a neighbour may have the name of another project.
  const plain: Scrub = (words) => scrub(words, "plan");
  const lines = text.split("\n");
  let entity = "";
  for (let at = 1; at < lines.length; at += 2) {
    const holds = lines[at - 1]!.trim();
    if (!/^\d+$/.test(holds)) return scrub(text); // no drawing that could be read
    const [, value, end] = /^(.*?)(\r?)$/s.exec(lines[at]!)!;
    if (holds === "0") entity = value!.trim();
    if (!holdsWords(Number(holds))) continue;
    lines[at] = (MARKED.test(entity) ? scrubMtext(value!, plain) : plain(value)) + end;
  }
  return lines.join("\n");
}

const holdsWords = (code: number): boolean =>
  code === 1 || code === 3 || (code >= 300 && code < 310) || code === 999 || code === 1000;
