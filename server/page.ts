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

/** A file of the folder by the address's path, or null; in the smallest form that the browser accepts. */
export async function serveFrom(folder: string, path: string, accepted = ""): Promise<Served | null> {
  const plain = await fileFrom(folder, path);
  if (!plain?.lasting) return plain;
  for (const { encoding, ending } of FORMS) {
    const form = accepts(accepted, encoding) ? await fileFrom(folder, path + ending) : null;
    if (form) return { ...plain, bytes: form.bytes, encoding };
  }
  return plain;
}

/** "gzip, br;q=0" takes the first and refuses the second. */
function accepts(header: string, encoding: string): boolean {
  const entry = header.split(",").map((part) => part.split(";").map((text) => text.trim()));
  return entry.some(([name, weight = ""]) => name === encoding && !/^q=0(\.0*)?$/.test(weight));
}

/** A link in the folder may not lead out of it. */
async function fileFrom(folder: string, path: string): Promise<Served | null> {
  const parts = path.split("/").filter(Boolean);
  if (parts.some((part) => part.startsWith(".") || /[\\:\0]/.test(part))) return null;
  try {
    const root = await fs.realpath(folder);
    const file = await fs.realpath(join(root, ...parts));
    if (!file.startsWith(root + sep)) return null;
    const type = TYPES.get(extname(file).toLowerCase()) ?? mediaType(file);
    return { bytes: await fs.readFile(file), type, lasting: parts[0] === "assets" };
  } catch {
    return null; // nothing there, or a folder: the caller says so
  }
}

/** A page, marked as this server's. Where a token is wanted, it shows nothing but the sign-in until one is accepted. */
export async function servePage(folder: string, name: string, locked: boolean): Promise<Served | null> {
  const page = await serveFrom(folder, name);
  if (!page) return null;
  const marked = page.bytes.toString().replace(/<head\b[^>]*>/i, '$&\n<meta name="corvane-server" content="1">');
  return { ...page, bytes: locked ? marked.replace(/<html\b[^>]*>/i, withLock) : marked };
}

function withLock(tag: string): string {
  const classed = /\bclass="([^"]*)"/i;
  if (classed.test(tag)) return tag.replace(classed, 'class="$1 corvane-locked"');
  return tag.replace(/>$/, ' class="corvane-locked">');
}
