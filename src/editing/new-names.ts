import { list, textOf } from "../chain";
import type { ChainDoc } from "../chain/types";

const LONGEST = 48;

/** An id for a new lot, made from its name; no lot of the chain has it. */
export function lotId(doc: ChainDoc | null | undefined, name: unknown): string {
  const letters = textOf(name)
    .trim()
    .replace(/[^A-Za-z0-9_-]+/g, "-")
    .replace(/^[-_]+|-+$/g, "");
  const base = letters.slice(0, LONGEST) || "lot";
  const taken = new Set(list(doc?.lines).map((line) => line?.id));
  let id = base;
  for (let count = 2; taken.has(id); count++) id = `${base}-${count}`;
  return id;
}

/** How the chain names a document's file: from its own folder. Both paths are absolute. */
export function relPath(fromDir: string, to: string): string {
  const [from, target] = [fromDir, to].map((path) => path.split("/").filter(Boolean)) as [string[], string[]];
  const parting = from.findIndex((part, at) => part !== target[at]);
  const shared = parting < 0 ? from.length : parting;
  return [...from.slice(shared).map(() => ".."), ...target.slice(shared)].join("/") || ".";
}
