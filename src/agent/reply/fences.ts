const FENCE = /^\s{0,3}(`{3,}|~{3,})\s*(?:([\w+-]+)\s*)?$/;

/** The marks that open a block of code, and the word after them. */
export function fenceOf(line: string): { marks: string; word: string } | null {
  const [, marks, word = ""] = FENCE.exec(line) ?? [];
  return marks ? { marks, word } : null;
}

/**
 * Passes on the lines that stand in no block of code; null drops one. Here a block is closed by its own marks alone, as
 * nothing in an example may be taken for more than an example. Drawing closes it more readily.
 */
export function outsideFences(text: string, pass: (line: string) => string | null): string {
  let open = "";
  const kept: string[] = [];
  for (const line of text.split("\n")) {
    const fence = fenceOf(line);
    if (!fence && !open) {
      const passed = pass(line);
      if (passed !== null) kept.push(passed);
      continue;
    }
    kept.push(line);
    if (!fence) continue;
    if (!open) open = fence.marks;
    else if (fence.marks[0] === open[0] && fence.marks.length >= open.length && !fence.word) open = "";
  }
  return kept.join("\n");
}
