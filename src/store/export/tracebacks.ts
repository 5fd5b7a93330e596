/** What a failed program prints: it tells of folders, users and tools, and nothing of land. */

const BLOCK =
  /Traceback \(most recent call last\):?[ \t]*(?:\r?\n[ \t].*)*(?:\r?\n[A-Za-z_][\w.]*(?:Error|Exception|Exit|Interrupt|Warning)\b.*)?/g;

const FRAME_LINE = /(?:^|\r?\n)[ \t]*at ([^\r\n]+)(?=\r?\n|$)/g;
const IN_PARENTHESES = /^(?:[^\s()]+ )?\((.+:\d+):\d+\)$/;
const BARE = /^(\S+:\d+):\d+$/;
const IN_SOURCE = /^[\w$.<>]+\((?:[\w$.-]+\.(?:java|kt|scala|groovy):\d+|Native Method|Unknown Source)\)$/;
/** A time after "at" has colons too. */
const IS_LOCATION = /[/\\]|\.[cm]?[jt]sx?:\d/;

const SCRIPT = "py|pyc|js|mjs|cjs|ts|rb|go|java|php|pl|sh";
const PLACE = "(?:, in [\\w<>.]+)?";
const FILE = new RegExp(
  `\\bFile "(?:(?:<[^"\\n]*>|[^"\\n]*\\.(?:${SCRIPT}))"(?:, line \\d+)?${PLACE}|(?:[A-Za-z]:)?[/\\\\][^"\\n]*", line \\d+${PLACE})`,
  "g",
);

export function withoutTracebacks(text: string): string {
  return text
    .replace(BLOCK, "")
    .replace(FRAME_LINE, (line, frame: string) => (isFrame(frame) ? "" : line))
    .replace(FILE, "");
}

function isFrame(frame: string): boolean {
  const location = (IN_PARENTHESES.exec(frame) ?? BARE.exec(frame))?.[1];
  return location !== undefined ? IS_LOCATION.test(location) : IN_SOURCE.test(frame);
}
