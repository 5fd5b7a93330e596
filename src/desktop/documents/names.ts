import { extname } from "node:path";

/** Names that Windows keeps for itself, whatever their ending. */
const RESERVED = /^(?:con|prn|aux|nul|com\d|lpt\d)(?:\.|$)/i;
const MOST = 120;
/** Linux and macOS take 255 bytes; an ending and a number come after. */
const MOST_BYTES = 230;

/** A name that every system takes, as near to the given one as can be. */
export function safeName(given: string, otherwise: string): string {
  const plain = given
    .normalize("NFC")
    .replace(/[<>:"/\\|?*\p{Cc}\p{Cf}\p{Cs}]+/gu, " ")
    .replace(/\s+/g, " ");
  const name = shortened(plain.replace(/^[\s.]+|[\s.]+$/g, "")) || otherwise;
  return RESERVED.test(name) ? `_${name}` : name;
}

/** A deed's name begins with its date and ends with its book and page: a long one loses the middle of its people's. */
function shortened(name: string): string {
  const letters = [...name];
  let short = name;
  for (let most = MOST; [...short].length > MOST || Buffer.byteLength(short) > MOST_BYTES; most -= 2)
    short = `${letters.slice(0, most / 2 - 1).join("")}…${letters.slice(-most / 2).join("")}`;
  return short;
}

/** The name itself, then with " (2)", " (3)"… before its ending. */
export function numbered(name: string, n: number): string {
  const ending = extname(name);
  return n === 1 ? name : `${name.slice(0, name.length - ending.length)} (${n})${ending}`;
}

/** The first of them that is free. On some systems case makes no difference. */
export function freeName(name: string, taken: ReadonlySet<string>): string {
  for (let n = 1; ; n++) {
    const tried = numbered(name, n);
    if (!taken.has(tried.toLowerCase())) return tried;
  }
}
