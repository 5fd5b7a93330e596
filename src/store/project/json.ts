import * as base from "../../base";

// biome-ignore lint/suspicious/noExplicitAny: a file's JSON may hold anything, and each reader tests what it uses
export type Json = Record<string, any>;

export const isRecord = base.isRecord as (value: unknown) => value is Json;

export const isText = (value: unknown): value is string => typeof value === "string" && value !== "";

/** All of a file, in memory. */
export const bytesOf = async (file: Uint8Array | Blob): Promise<Uint8Array> =>
  file instanceof Blob ? new Uint8Array(await file.arrayBuffer()) : file;

export const lengthOf = (file: Uint8Array | Blob): number => (file instanceof Blob ? file.size : file.length);

export const textOf = (bytes: Uint8Array): string => new TextDecoder().decode(bytes);

/** The bytes' JSON value, or undefined where they hold none. */
export function jsonOf(bytes: Uint8Array | null | undefined): unknown {
  if (!bytes) return undefined;
  try {
    return JSON.parse(textOf(bytes));
  } catch {
    return undefined;
  }
}

export const toJson = (value: unknown, indent = 2): Blob => new Blob([`${JSON.stringify(value, null, indent)}\n`]);

/** The first level of nesting above `max`, else 0. The value itself is level 1. */
export function depth(value: unknown, max: number): number {
  // Never by recursion: a hostile file would exhaust the call stack.
  const open: [value: unknown, level: number][] = [[value, 1]];
  for (let next = open.pop(); next; next = open.pop()) {
    const [inner, level] = next;
    if (level > max) return level;
    if (typeof inner !== "object" || inner === null) continue;
    for (const member of Object.values(inner)) open.push([member, level + 1]);
  }
  return 0;
}
