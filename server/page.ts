import * as fs from "node:fs/promises";
import { extname, join, sep } from "node:path";
import { mediaType } from "../src/store/serving";

export interface Served {
  bytes: Buffer | string;
  type: string;
  /** Its name changes with its content, so a browser may keep it. */
  lasting: boolean;
  /** How the bytes are compressed, where they are. */
  encoding?: "br" | "gzip";
}

const TYPES: ReadonlyMap<string, string> = new Map([
  [".html", "text/html; charset=utf-8"],
  [".js", "text/javascript; charset=utf-8"],
  [".mjs", "text/javascript; charset=utf-8"],
  [".css", "text/css; charset=utf-8"],
  [".json", "application/json"],
  [".svg", "image/svg+xml"],
  [".ico", "image/x-icon"],
  [".wasm", "application/wasm"],
  [".woff2", "font/woff2"],
  [".txt", "text/plain; charset=utf-8"],
]);

/** The compressed forms that the build puts beside a file, the smallest first. */
const FORMS = [
  { encoding: "br", ending: ".br" },
  { encoding: "gzip", ending: ".gz" },
] as const;
const PLAIN = { encoding: undefined, ending: "" };

/** A file of the folder by the address's path, or null; in the smallest form that the browser accepts. */
export async function serveFrom(folder: string, path: string, accepted = ""): Promise<Served | null> {
  const parts = path.split("/").filter(Boolean);
  const lasting = parts[0] === "assets";
  const type = TYPES.get(extname(path).toLowerCase()) ?? mediaType(path);
  const forms = lasting ? FORMS.filter(({ encoding }) => accepts(accepted, encoding)) : [];
  for (const { encoding, ending } of [...forms, PLAIN]) {
    const bytes = await bytesFrom(folder, parts, ending);
    if (bytes) return { bytes, type, lasting, encoding };
  }
  return null;
}

/** "gzip, br;q=0" takes the first and refuses the second. */
function accepts(header: string, encoding: string): boolean {
  const entry = header.split(",").map((part) => part.split(";").map((text) => text.trim()));
  return entry.some(([name, weight = ""]) => name === encoding && !/^q=0(\.0*)?$/.test(weight));
}

/** A link in the folder may not lead out of it. */
async function bytesFrom(folder: string, parts: readonly string[], ending: string): Promise<Buffer | null> {
  if (parts.some((part) => part.startsWith(".") || /[\\:\0]/.test(part))) return null;
  try {
    const [root, file] = await Promise.all([fs.realpath(folder), fs.realpath(join(folder, ...parts) + ending)]);
    return file.startsWith(root + sep) ? await fs.readFile(file) : null;
  } catch {
    return null; // nothing there, or a folder: the caller says so
  }
}

/** A page, marked as this server's. Where a token is wanted, it shows nothing but the sign-in until one is accepted. */
export async function servePage(folder: string, name: string, locked: boolean): Promise<Served | null> {
  const page = await serveFrom(folder, name);
  // The Viewer asks no server for anything: it has no sign-in, and would stay locked.
  if (!page || page.bytes.includes("window.CORVANE_BUILD = {")) return page;
  const marked = page.bytes.toString().replace(/<head\b[^>]*>/i, '$&\n<meta name="corvane-server" content="1">');
  return { ...page, bytes: locked ? marked.replace(/<html\b[^>]*>/i, withLock) : marked };
}

function withLock(tag: string): string {
  const classed = /\bclass="([^"]*)"/i;
  if (classed.test(tag)) return tag.replace(classed, 'class="$1 corvane-locked"');
  return tag.replace(/>$/, ' class="corvane-locked">');
}
