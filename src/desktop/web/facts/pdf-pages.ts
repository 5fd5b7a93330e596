import { objectStreams } from "./object-streams";

const MOST_PAGES = 100_000;

/** How many pages a PDF says it has, or null. The agent's server counts by the same rules. */
export function pdfPages(bytes: Uint8Array): number | null {
  const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (!/^\s*%PDF/.test(file.toString("latin1", 0, 1024))) return null;
  const text = file.toString("latin1");
  const texts = [text, ...objectStreams(file, text)];
  const stated = texts.reduce((most, one) => Math.max(most, statedCount(one)), 0);
  if (stated > 0) return stated <= MOST_PAGES ? stated : null;
  return texts.reduce((sum, one) => sum + pageObjects(one), 0) || null;
}

/**
 * The largest count that a page tree node states within one dictionary level, so with no ">" between its type and its
 * count. One pass, whatever the file holds: it may come from anywhere, and be made to take hours.
 */
function statedCount(text: string): number {
  const TOKEN = /\/Type\s*\/Pages(?![A-Za-z0-9_])|\/Count\s+(\d+)/g;
  let most = 0;
  let level = { isTree: false, count: 0 };
  let close = text.indexOf(">");
  for (let token = TOKEN.exec(text); token; token = TOKEN.exec(text)) {
    if (close >= 0 && close < token.index) {
      level = { isTree: false, count: 0 };
      close = text.indexOf(">", token.index);
    }
    if (token[1]) level.count = Math.max(level.count, Number(token[1]));
    else level.isTree = true;
    if (level.isTree) most = Math.max(most, level.count);
  }
  return most;
}

function pageObjects(text: string): number {
  const PAGE = /\/Type\s*\/Page(?![A-Za-z])/g;
  let count = 0;
  while (PAGE.test(text)) count++;
  return count;
}
