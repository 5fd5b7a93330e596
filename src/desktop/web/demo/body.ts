import type { UploadData } from "electron";
import { recordOf } from "../../../base";
import { tried } from "../../tried";
import { MAX_BODY, MAX_FORM } from "../limits";
import { secretName } from "../secrets";
import type { CapturedRequest, FormField } from "../types";

type Body = Pick<CapturedRequest, "body" | "form">;
type Pairs = Iterable<readonly [name: string, value: unknown]>;

/** A request's own fields, never a file's content. A field named for a secret is held without its value from the first. */
export function bodyOf(upload: readonly UploadData[] | undefined): Body | null {
  if (!upload?.length) return null;
  if (upload.some((part) => part.file || part.blobUUID || !part.bytes)) return { body: "other" };
  const size = upload.reduce((sum, { bytes }) => sum + bytes.length, 0);
  if (size > MAX_BODY) return { body: "other" };
  const text = Buffer.concat(upload.map(({ bytes }) => bytes)).toString("utf8");
  if (/^\s*[{[]/.test(text)) return jsonBody(text);
  const [, boundary] = /^--([^\r\n]{1,200})\r?\n/.exec(text) ?? [];
  if (boundary) return { body: "multipart", form: formOf(partsOf(text, boundary)) };
  const form = text.trim();
  if (/^[^\s=&]+=[^&]*(?:&[^=&]*=[^&]*)*$/.test(form)) return { body: "form", form: formOf(new URLSearchParams(form)) };
  return { body: "text" };
}

function formOf(pairs: Pairs): FormField[] {
  const form: FormField[] = [];
  for (const [given, value] of pairs) {
    if (form.length >= MAX_FORM) break;
    const name = given.slice(0, 100);
    if (!name) continue;
    const secret = secretName(name);
    form.push(secret ? { name, secret } : { name, value: String(value ?? "") });
  }
  return form;
}

function jsonBody(text: string): Body {
  const value: unknown = tried(() => JSON.parse(text));
  if (value === undefined) return { body: "text" };
  const plain = Object.entries(recordOf(value)).filter(([, one]) => one === null || typeof one !== "object");
  return { body: "json", form: formOf(plain) };
}

const NAMED = /name="([^"]{1,100})"(;\s*filename="[^"]*")?/;

function* partsOf(text: string, boundary: string): Pairs {
  for (const part of text.split(`--${boundary}`)) {
    const end = /\r?\n\r?\n/.exec(part); // of what is said of the part, before its content
    if (!end) continue;
    const [, name, file] = NAMED.exec(part.slice(0, end.index)) ?? [];
    if (name) yield [name, file ? "" : part.slice(end.index + end[0].length).replace(/\r?\n$/, "")];
  }
}
