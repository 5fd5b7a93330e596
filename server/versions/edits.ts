/** Lines as runs of an earlier text's, each [first line, how many], and new words between them. */
export type Edits = (string | [from: number, count: number])[];

/** Shorter runs stand anywhere: a closing bracket is no place to go on from. */
const LEAST_RUN = 3;

/** A change mostly moves what follows it by so many lines at the most. */
const NEAR = 50;

/** Most of a document that is saved again is as it was, and in the same order. */
export function editsFrom(old: readonly string[], now: readonly string[]): Edits {
  let places: Map<string, number> | undefined;
  const runFrom = (from: number, at: number): number => {
    let count = 0;
    while (from + count < old.length && at + count < now.length && old[from + count] === now[at + count]) count++;
    return count;
  };

  /** Where the earlier text goes on with this line: near by, or else, once many lines were looked for, anywhere. */
  function goesOn(next: number, at: number, missed: number): number {
    const first = Math.max(0, next - NEAR);
    for (let from = first; from < next + NEAR; from++) if (runFrom(from, at) >= LEAST_RUN) return from;
    if (missed < NEAR) return old.length;
    places ??= new Map(old.map((line, at) => [line, at])); // of a large chain this takes longer than all the rest
    return places.get(now[at]!) ?? old.length;
  }

  const edits: Edits = [];
  let fresh = "";
  let missed = 0;
  let next = 0; // where the earlier text goes on
  for (let at = 0; at < now.length; ) {
    let [from, count] = [next, runFrom(next, at)];
    if (count === 0) {
      from = goesOn(next, at, missed);
      count = runFrom(from, at);
      if (count < LEAST_RUN) {
        fresh += now[at++];
        missed++;
        next++;
        continue;
      }
    }
    if (fresh) edits.push(fresh);
    fresh = "";
    edits.push([from, count]);
    at += count;
    next = from + count;
  }
  if (fresh) edits.push(fresh);
  return edits;
}

export function edited(old: readonly string[], edits: Edits): string[] {
  const lines: string[] = [];
  for (const edit of edits) {
    if (typeof edit === "string") for (const line of linesOf(edit)) lines.push(line);
    else for (let [at, count] = edit; count > 0; at++, count--) lines.push(old[at]!);
  }
  return lines;
}

/** Each with its own line end, so that joined they are the text. */
export function linesOf(text: string): string[] {
  const lines: string[] = [];
  for (let start = 0; start < text.length; ) {
    const end = text.indexOf("\n", start) + 1 || text.length;
    lines.push(text.slice(start, end));
    start = end;
  }
  return lines;
}
