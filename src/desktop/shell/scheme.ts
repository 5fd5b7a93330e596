import { readFile, stat } from "node:fs/promises";
import { join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import type { Copy } from "./copy";
import { isInside } from "./inside";
import { TILE_HOSTS } from "./network";
import { OPENED } from "./open-files";

export const SCHEME = "corvane";
export const ORIGIN = "corvane://app/";
const KEPT_DOCS = "kept-documents/";

/** The page carries its own scripts, styles and pictures, so nothing else is open to it. */
const CSP = [
  "default-src 'self'",
  "script-src 'self' 'unsafe-inline' 'wasm-unsafe-eval' blob:",
  "style-src 'self' 'unsafe-inline'",
  `img-src 'self' data: blob: ${TILE_HOSTS.map((host) => `https://${host}`).join(" ")}`,
  "connect-src 'self' data: blob:",
  "worker-src 'self' blob: data:",
  "font-src 'self' data:",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
  "frame-src 'none'",
].join("; ");

const GUARDED = { "Content-Security-Policy": CSP, "X-Content-Type-Options": "nosniff" };

export interface SchemeDeps {
  copy: Copy;
  /** Reads a file's address as the platform does, with its kind, and streams it. */
  fetch(address: string): Promise<Response>;
  /** The documents kept on this device, in the full edition. */
  document: ((name: string) => Promise<{ path: string; mime: string } | null>) | null;
  /** A project file that the system opened with the app. */
  opened(address: string): string | undefined;
  /** The agent whose session is open now. */
  merro(): { name: string; agent: string } | null;
}

/** Answers `corvane://app/`: the page, the app's files, and the documents kept on the device. */
export function createScheme({ copy, fetch, document, opened, merro }: SchemeDeps) {
  const { APP_DIR, PAGE } = copy;
  const page = join(APP_DIR, PAGE);
  const servesOnePage = !copy.DEV || copy.PREVIEW || copy.VIEWER;
  let template: Promise<string> | null = null;

  const pageTemplate = (): Promise<string> => {
    template ??= readFile(page, "utf8");
    template.catch(() => {
      template = null;
    });
    return template;
  };

  async function servePage(): Promise<string> {
    const agent = merro();
    return withFields(await pageTemplate(), { desktop: true, ...(agent && { merro: agent }) });
  }

  async function answer(request: { url: string }): Promise<Response> {
    const { host, pathname } = new URL(request.url);
    const path = decodeURIComponent(pathname).replace(/^\/+/, "");
    if (host === "app" && path.startsWith(KEPT_DOCS)) return keptDocument(path.slice(KEPT_DOCS.length));
    const given = host === "app" && path.startsWith(OPENED) ? opened(path) : undefined;
    if (given) return streamed(given);
    const file = resolve(APP_DIR, path.replaceAll("\\", "/"));
    if (host !== "app" || !isInside(APP_DIR, file)) return missing();
    const isPage = file === page;
    if (!isPage && servesOnePage && /\.html?$/i.test(file)) return missing();
    if (isPage && copy.isFull) {
      return new Response(await servePage(), {
        headers: { ...GUARDED, "Content-Type": "text/html; charset=utf-8" },
      });
    }
    return streamed(file);
  }

  async function streamed(file: string): Promise<Response> {
    const found = await stat(file).catch(() => null);
    if (!found?.isFile()) return missing(GUARDED);
    const read = await fetch(pathToFileURL(file).href);
    const headers = new Headers(read.headers);
    for (const [name, value] of Object.entries(GUARDED)) headers.set(name, value);
    return new Response(read.body, { status: read.status, headers });
  }

  async function keptDocument(name: string): Promise<Response> {
    const headers = { ...GUARDED, "Cache-Control": "no-store" };
    try {
      const found = await document?.(name);
      if (!found) return missing(headers);
      const bytes = await readFile(found.path);
      const more = { "Content-Type": found.mime, "Content-Length": String(bytes.length) };
      return new Response(new Uint8Array(bytes), { headers: { ...headers, ...more } });
    } catch {
      return missing(headers); // gone or changed since it was named
    }
  }

  return { answer, pageTemplate, servePage };
}

const missing = (headers: Record<string, string> = {}): Response => new Response("Not found", { status: 404, headers });

const RECORD = "window.CORVANE_BUILD = {";

/** The app's own fields stand first in the page's build record, and no name in them can end the script they are in. */
function withFields(html: string, fields: Record<string, unknown>): string {
  const text = JSON.stringify(fields).replaceAll("<", "\\u003c");
  return html.replace(RECORD, () => `${RECORD.slice(0, -1)}${text.slice(0, -1)},`);
}
