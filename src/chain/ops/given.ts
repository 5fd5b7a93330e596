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

/** A record or a list, or the JSON text of either. Other text stays as it is: shares and whose interest it is may be told in words. */
export function fromJson<Value>(value: Value): Value {
  if (typeof value !== "string" || !/^\s*[[{]/.test(value)) return value;
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}

/** A list of names, or one text with commas between them. */
export function names(value: unknown): string[] {
  const told = fromJson(value);
  const given = Array.isArray(told) ? told : textOf(told).split(",");
  return given.map((name) => textOf(name).trim()).filter(Boolean);
}

/** A switch, given bare or with any text. */
export const isOn = (value: unknown): boolean => value === true || (typeof value === "string" && value.trim() !== "");
