// What Corvane contains that others made, with the terms of each, as one text that goes along with every build.
import { readdir, readFile } from "node:fs/promises";
import { join, relative, resolve } from "node:path";
import { BY_HAND, DATA, IN_CODE } from "./notices-by-hand.mjs";

const ROOT = resolve(import.meta.dirname, "..");
export const NOTICES = "THIRD-PARTY-NOTICES.txt";

const LICENCE = /^(?:licen[cs]e|copying|notice)(?:[._-].*)?$/i;
/** They help to build Corvane, and come along all the same: the globe's outline, and the desktop app's platform. */
const ALSO_SHIPPED = ["node_modules/world-atlas", "node_modules/electron"];
/** Types are gone once the code is built. */
const TYPES = /\/(@types\/.+|undici-types)$/;

export async function noticesText(root = ROOT) {
  const { packages } = JSON.parse(await readFile(join(root, "package-lock.json"), "utf8"));
  const shipped = Object.entries(packages).filter(([path, { dev, optional }]) => path && !dev && !optional);
  const paths = [...shipped.map(([path]) => path), ...ALSO_SHIPPED].filter((path) => !TYPES.test(path));
  const notices = new Set(await Promise.all(paths.map((path) => noticeOf(join(root, path))))); // some lie there twice
  return `${["Corvane is built with these packages and data, each under its own terms.", ...notices, DATA].join("\n\n\n")}\n`;
}

async function noticeOf(folder) {
  const about = JSON.parse(await readFile(join(folder, "package.json"), "utf8"));
  const { name, version, license } = about;
  const read = (file) => readFile(join(folder, file), "utf8");
  const texts = await Promise.all((await licencesIn(folder)).map(read));
  const code = await Promise.all((IN_CODE[name] ?? []).map(read));
  const all = [...texts, ...code.map((text) => text.slice(0, text.indexOf("*/") + 2)), ...(BY_HAND[name] ?? [])];
  if (!all.length) throw new Error(`${name} has no licence text of its own: write it into notices-by-hand.mjs.`);
  const head = `${name} ${version} (${license})`;
  const first = `${head}\n${"-".repeat(head.length)}\nSource: ${sourceOf(about)}`;
  return [first, ...all.map((text) => text.trim())].join("\n\n");
}

/** Also those of what a package carries inside itself. */
async function licencesIn(folder) {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  return entries
    .filter((entry) => entry.isFile() && LICENCE.test(entry.name) && !/\.[cm]?[jt]s$/.test(entry.name))
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)))
    .filter((file) => !file.includes("node_modules"))
    .sort();
}

/** Packages write their repository in many ways, some as "owner/name" alone. */
function sourceOf({ repository }) {
  const written = repository.url ?? repository;
  const [, path] = /(?:^|github(?:\.com)?[:/])([\w.-]+\/[\w.-]+?)(?:\.git)?$/.exec(written) ?? [];
  return path ? `https://github.com/${path}` : written;
}

/** Beside a served page; an offline copy carries the text inside itself. */
export function notices({ offline }) {
  return {
    name: "corvane:notices",
    transformIndexHtml: {
      order: "post",
      async handler() {
        if (!offline) return [];
        const children = (await noticesText()).replace(/<(?=\/script|!--)/gi, "< ");
        return [{ tag: "script", attrs: { type: "text/plain", id: "asset-notices" }, children, injectTo: "body" }];
      },
    },
    async generateBundle() {
      if (!offline) this.emitFile({ type: "asset", fileName: NOTICES, source: await noticesText() });
    },
  };
}
