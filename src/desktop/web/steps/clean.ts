import { recordOf } from "../../../base";
import { cut } from "../cut";
import { pinNamed, secretField } from "../secrets";
import type { RecordedStep, SecretKind, StepElement } from "../types";

/** An element's fields, in their order, each with its most letters. */
const EL: readonly [keyof StepElement, number][] = [
  ["role", 40],
  ["name", 200],
  ["text", 200],
  ["css", 300],
  ["tag", 20],
  ["type", 30],
  ["label", 200],
  ["id", 100],
  ["field", 100],
  ["autocomplete", 60],
  ["href", 1000],
  ["near", 600],
];
const KINDS = new Set<unknown>(["click", "type", "choose", "submit"]);
const PRICES = new Set<unknown>(["own", "near", "page", "turn"]);
/** A page can't say that a value is a session's. */
const SECRETS = new Set<unknown>(["password", "payment", "personal", "username", "hidden"]);

/** The recorder's message as a step, judged once more here; null for what is none. A visit never comes from a page. */
export function cleanStep(message: unknown): RecordedStep | null {
  const { kind, el: given, price, secret, value } = recordOf(message);
  if (!KINDS.has(kind)) return null;
  const fields = recordOf(given);
  const el: StepElement = {};
  for (const [name, most] of EL) {
    const text = cut(fields[name], most);
    if (text) el[name] = text;
  }
  if (!pinNamed(el)) delete el.near;
  if (kind === "click") return { kind, el, ...(PRICES.has(price) && { price: price as RecordedStep["price"] }) };
  delete el.href;
  if (kind === "submit") return { kind, el };
  const hides = SECRETS.has(secret) ? (secret as SecretKind) : secretField(el);
  if (hides) delete el.near; // it tells a parcel's number from a secret, and is what the page shows there
  return { kind: kind as "type" | "choose", el, ...(hides ? { secret: hides } : { value: cut(value, 200) }) };
}
