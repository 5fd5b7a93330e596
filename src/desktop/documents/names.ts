import { extname } from "node:path";

/** Names that Windows keeps for itself, whatever their ending. */
const RESERVED = /^(?:con|prn|aux|nul|com\d|lpt\d)(?:\.|$)/i;
const MOST = 120;

/** A name that every system takes, as near to the given one as can be. */
export function safeName(given: string, otherwise: string): string {
  const plain = given
    .normalize("NFC")
    .replace(/[<>:"/\\|?*\p{Cc}\p{Cf}\p{Cs}]+/gu, " ")
    .replace(/\s+/g, " ");
  const cut = [...plain].slice(0, MOST).join("");
  const name = cut.replace(/^[\s.]+|[\s.]+$/g, "") || otherwise;
  return RESERVED.test(name) ? `_${name}` : name;
}

/** The name itself, else with " (2)", " (3)"… before its ending. On some systems case makes no difference. */
export function freeName(name: string, taken: ReadonlySet<string>): string {
  const ending = extname(name);
  const base = name.slice(0, name.length - ending.length);
  for (let n = 1; ; n++) {
    const tried = n === 1 ? name : `${base} (${n})${ending}`;
    if (!taken.has(tried.toLowerCase())) return tried;
  }
}
