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
  const letters = [...plain].slice(0, MOST);
  while (Buffer.byteLength(letters.join("")) > MOST_BYTES) letters.pop();
  const name = letters.join("").replace(/^[\s.]+|[\s.]+$/g, "") || otherwise;
  return RESERVED.test(name) ? `_${name}` : name;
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
