import { textOf } from "../text";

const DOUBLE_MARKED = /["“”„]([^"“”„]+)["“”„]|«([^«»]*)»|‹([^‹›]*)›/g;
/** A mark right after a letter is an apostrophe, and so is one right before a letter within the part. */
const SINGLE_MARKED = /(?<![\p{L}\p{N}])['‘’]((?:[^'‘’]|['’](?=[\p{L}\p{N}]))+)['’](?![\p{L}\p{N}])/gu;

/** The parts a reason quotes, however they are marked: first those in double marks, then those in single ones. */
export function quotedParts(text: unknown): string[] {
  const parts: string[] = [];
  // A command line may have kept the backslash that escaped a mark.
  const rest = textOf(text)
    .replace(/\\(?=["'])/g, "")
    .replace(DOUBLE_MARKED, (_, ...quotes: (string | undefined)[]) => {
      parts.push(quotes[0] ?? quotes[1] ?? quotes[2] ?? "");
      return " ";
    });
  parts.push(...Array.from(rest.matchAll(SINGLE_MARKED), (match) => match[1]!));
  return parts.map((part) => part.trim()).filter(Boolean);
}
