/** How an operation's fields are read where an agent's JSON or a command line gives them. */
import { isPresent, textOf } from "../model/text";

export type Readers<Fields> = { [Name in keyof Fields]?: (value: unknown) => unknown };

/** The fields as the operation takes them. What has no reader stays as it was given. */
export function read<Fields extends object>(given: Fields, readers: Readers<Fields>): Fields {
  const fields = { ...given } as Record<string, unknown>;
  for (const [name, reader] of Object.entries<Readers<Fields>[keyof Fields]>(readers)) {
    if (isPresent(fields[name])) fields[name] = reader!(fields[name]);
  }
  return fields as Fields;
}

/** A flag given bare on a command line comes as true, and has no words. */
export const words = <Value>(value: Value) => (value === true ? "" : value);

/** A list of names, or one text with commas between them. */
export function names(value: unknown): string[] {
  const given = Array.isArray(value) ? value : textOf(value).split(",");
  return given.map((name) => textOf(name).trim()).filter(Boolean);
}

/** A switch, given bare or with any text. */
export const isOn = (value: unknown): boolean => value === true || (typeof value === "string" && value.trim() !== "");
