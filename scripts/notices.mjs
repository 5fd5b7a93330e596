// The licences of the packages that Corvane is built with, as one text.
import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";

const LICENCE = /^(?:licen[cs]e|copying|notice)(?:[.-].*)?$/i;

export async function noticesOf(root) {
  const { packages } = JSON.parse(await readFile(join(root, "package-lock.json"), "utf8"));
  const names = Object.entries(packages).filter(([path, { dev, optional }]) => path && !dev && !optional);
  const texts = await Promise.all(names.map(([path]) => noticeOf(root, path)));
  return `Corvane is built with these packages, each under its own licence.\n\n${texts.filter(Boolean).join("\n\n")}\n`;
}

async function noticeOf(root, path) {
  const folder = join(root, path);
  const about = await readFile(join(folder, "package.json"), "utf8").then(JSON.parse, () => null);
  if (!about) return "";
  const files = (await readdir(folder)).filter((name) => LICENCE.test(name)).sort();
  const texts = await Promise.all(files.map((name) => readFile(join(folder, name), "utf8").catch(() => "")));
  const head = `${about.name} ${about.version} (${about.license ?? "see its licence"})`;
  return [head, "-".repeat(head.length), ...texts.map((text) => text.trim())].filter(Boolean).join("\n");
}
