import { isRecord } from "../../base";
import { type Fields, type FileStore, Refusal, type StoredFile } from "./files";

/** A store as the routes see it. */
export interface Place {
  files: FileStore;
  /** Why nothing may be changed now, or null. */
  readOnly: string | null;
  /** False in the view-only edition, which has no route that changes a map or a chain. */
  editing: boolean;
  /** What only a server knows of a map or a chain, for the answers. `doc` is there when the document is read. */
  about?(file: StoredFile, doc?: unknown): Promise<Fields>;
  /** Refuses to save a map or a chain over an older version of its project, where versions are kept. */
  checkVersion?(file: StoredFile, basedOn: unknown): Promise<void>;
}

export interface Request {
  method: string;
  /** The path before its "?". */
  route: string;
  query: URLSearchParams;
  json?: unknown;
  body?: unknown;
}

/** The JSON object that came with a request; nothing counts as an empty one. */
export function bodyOf({ json, body }: Request): Fields {
  const value = json !== undefined ? json : typeof body === "string" && body !== "" ? parsed(body) : {};
  if (!isRecord(value)) throw new Refusal(400, "The request body must be a JSON object.");
  return value;
}

/** A text that came in a request, also as a number; nothing counts as an empty one. */
export function textOf(value: unknown, name: string): string {
  if (typeof value === "object" && value !== null) throw new Refusal(400, `"${name}" must be text.`);
  return String(value ?? "");
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Refusal(400, "The request body isn't valid JSON.");
  }
}
