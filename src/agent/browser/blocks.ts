import { isRecord } from "../../base";

/**
 * Cuts a live stream into its blocks, each ended by a blank line, however the stream is broken up on its way. A picture
 * can be megabytes in hundreds of parts: nothing is searched or joined twice.
 */
export function createBlocks(): (text: string) => Record<string, unknown>[] {
  let parts: string[] = [];
  let endsLine = false;

  return (text) => {
    const whole: string[] = [];
    let from = 0;
    const end = (at: number, next: number) => {
      whole.push(parts.join("") + text.slice(from, at));
      parts = [];
      from = next;
    };
    if (endsLine && text.startsWith("\n")) end(0, 1);
    for (let at = text.indexOf("\n\n", from); at >= 0; at = text.indexOf("\n\n", from)) end(at, at + 2);
    if (from < text.length) parts.push(text.slice(from));
    if (text) endsLine = from < text.length && text.endsWith("\n");
    return whole.flatMap(parsed);
  };
}

const DATA = "data: ";

/** A block that can't be read is left out. */
function parsed(block: string): Record<string, unknown>[] {
  const lines = block.split("\n").filter((line) => line.startsWith(DATA));
  try {
    const value: unknown = JSON.parse(lines.map((line) => line.slice(DATA.length)).join("\n"));
    return isRecord(value) ? [value] : [];
  } catch {
    return [];
  }
}
