import { esc } from "./escape";
import { fenceOf } from "./fences";
import { inline } from "./inline";
import type { ProjectLinker } from "./types";

const MAX_DEPTH = 20;

const HEADING = /^\s{0,3}(#{1,6})\s+(\S.*)$/;
const RULE = /^\s{0,3}([-*_])(?:\s*\1){2,}\s*$/;
const QUOTE = /^\s{0,3}>/;
const ITEM = /^(\s*)([-*+]|\d{1,9}[.)])\s+(.*)$/;
const isBlank = (line: string): boolean => line.trim() === "";

/**
 * The agent's words as markup that is safe to show: all of the text is escaped, and only the constructs it writes by
 * become elements. With a linker, mentions of the open project's things are links, and facts it lacks are marked.
 */
export const md = (text: string, linker: ProjectLinker | null = null): string => draw(text, linker, 0);

function draw(text: string, linker: ProjectLinker | null, depth: number): string {
  if (depth >= MAX_DEPTH) return `<p>${esc(text)}</p>`;
  const lines = text.replace(/\r\n?/g, "\n").split("\n");
  const words = (line: string) => inline(line, linker);
  const deeper = (inner: string[]) => draw(inner.join("\n"), linker, depth + 1);
  const blocks: string[] = [];
  let at = 0;

  /** The lines from here on for as long as the test holds; reading goes on after them. */
  function take(goesOn: (line: string, i: number) => boolean): string[] {
    const from = at;
    while (at < lines.length && goesOn(lines[at]!, at)) at++;
    return lines.slice(from, at);
  }

  while (at < lines.length) {
    const line = lines[at]!;
    if (isBlank(line)) {
      at++;
      continue;
    }
    const fence = fenceOf(line);
    const heading = !fence && HEADING.exec(line);
    if (fence) {
      at++;
      const code = take((next) => !next.trim().startsWith(fence.marks));
      at++; // the closing line
      blocks.push(`<pre><code>${esc(code.join("\n"))}</code></pre>`);
    } else if (heading) {
      at++;
      const level = Math.min(heading[1]!.length + 2, 6);
      blocks.push(`<h${level}>${words(withoutClosing(heading[2]!))}</h${level}>`);
    } else if (RULE.test(line)) {
      at++;
      blocks.push("<hr>");
    } else if (QUOTE.test(line)) {
      const quoted = take((next) => !isBlank(next)).map((next) => next.replace(/^\s{0,3}>\s?/, ""));
      blocks.push(`<blockquote>${deeper(quoted)}</blockquote>`);
    } else if (startsTable(line, lines[at + 1])) {
      const separator = lines[at + 1]!;
      at += 2;
      const rows = take((next) => !isBlank(next) && next.includes("|"));
      blocks.push(table(line, separator, rows, words));
    } else if (ITEM.test(line)) {
      blocks.push(list(take(listGoesOn), deeper));
    } else {
      const first = at;
      const paragraph = take((next, i) => i === first || (!isBlank(next) && !startsBlock(next, lines[i + 1])));
      blocks.push(`<p>${paragraph.map(words).join("<br>")}</p>`);
    }
  }

  function listGoesOn(line: string, i: number): boolean {
    if (!isBlank(line)) return ITEM.test(line) || /^\s/.test(line) || !startsBlock(line, lines[i + 1]);
    const next = lines[i + 1] ?? "";
    return !isBlank(next) && (ITEM.test(next) || /^\s{2}/.test(next));
  }

  return blocks.join("");
}

const startsBlock = (line: string, next: string | undefined): boolean =>
  fenceOf(line) !== null ||
  HEADING.test(line) ||
  QUOTE.test(line) ||
  ITEM.test(line) ||
  RULE.test(line) ||
  startsTable(line, next);

/** A heading's words may be closed by marks like those that opened it. */
function withoutClosing(heading: string): string {
  const words = heading.trimEnd();
  let end = words.length;
  while (end > 0 && words[end - 1] === "#") end--;
  return words.slice(0, end).trimEnd();
}

function startsTable(line: string, next: string | undefined): boolean {
  if (!line.includes("|") || !next?.includes("-") || !/^[\s|:-]+$/.test(next)) return false;
  return cellsOf(next).every((cell) => /^:?-{2,}:?$/.test(cell));
}

function table(head: string, separator: string, rows: readonly string[], words: (cell: string) => string): string {
  const titles = cellsOf(head);
  const aligned = cellsOf(separator).map((cell) => {
    if (!cell.endsWith(":")) return "";
    return ` style="text-align:${cell.startsWith(":") ? "center" : "right"}"`;
  });
  const row = (cells: readonly string[], tag: string) =>
    `<tr>${titles.map((_, i) => `<${tag}${aligned[i] ?? ""}>${words(cells[i] ?? "")}</${tag}>`).join("")}</tr>`;
  const body = rows.map((line) => row(cellsOf(line), "td")).join("");
  return `<div class="gc-table"><table><thead>${row(titles, "th")}</thead><tbody>${body}</tbody></table></div>`;
}

/** A row's cells: a bar within code or behind a backslash is a letter like any other. */
function cellsOf(row: string): string[] {
  let text = row.trim();
  if (text.startsWith("|")) text = text.slice(1);
  if (text.endsWith("|") && text.at(-2) !== "\\") text = text.slice(0, -1);
  const cells: string[] = [];
  let cell = "";
  let inCode = false;
  for (let i = 0; i < text.length; i++) {
    const isEscaped = text[i] === "\\" && text[i + 1] === "|";
    if (isEscaped) i++;
    if (text[i] === "`") inCode = !inCode;
    if (text[i] === "|" && !inCode && !isEscaped) {
      cells.push(cell);
      cell = "";
    } else cell += text[i];
  }
  return [...cells, cell].map((one) => one.trim());
}

function list(lines: readonly string[], deeper: (lines: string[]) => string): string {
  const [, indentation = "", marker = ""] = ITEM.exec(lines[0]!)!;
  const items: { first: string; others: string[] }[] = [];
  for (const line of lines) {
    const [, indented, , text = ""] = ITEM.exec(line) ?? [];
    if (indented !== undefined && indented.length <= indentation.length + 1) items.push({ first: text, others: [] });
    else items.at(-1)!.others.push(line);
  }
  const drawn = items.map(({ first, others }) => `<li>${tight(deeper([first, ...unindented(others)]))}</li>`).join("");
  if (!/\d/.test(marker)) return `<ul>${drawn}</ul>`;
  const start = Number.parseInt(marker, 10);
  return `<ol${start === 1 ? "" : ` start="${start}"`}>${drawn}</ol>`;
}

const indentOf = (line: string): number => line.length - line.trimStart().length;

function unindented(lines: readonly string[]): string[] {
  const least = Math.min(...lines.filter((line) => !isBlank(line)).map(indentOf));
  return lines.map((line) => line.slice(Math.min(least, indentOf(line))));
}

/** An item's first paragraph stands in it without a paragraph of its own. */
function tight(html: string): string {
  if (!html.startsWith("<p>")) return html;
  const end = html.indexOf("</p>");
  return html.slice(3, end) + html.slice(end + 4);
}
