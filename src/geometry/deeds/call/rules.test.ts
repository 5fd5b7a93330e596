import { expect, test, vi } from "vitest";
import { itemsOf } from "../words/items";
import { PLACES } from "../words/places";
import { isStated, isUnread } from "./call";
import { LENGTHS } from "./length-rules";
import { COUNTS, NUMBERS } from "./number-rules";
import { SIZES } from "./size-rules";
import { readCall } from "./stated";

const read = (call: string) => readCall(call, { typed: "ft", foot: "ft", precision: "second" });
const feetOf = (call: string): string => {
  const found = read(call);
  return isStated(found) ? found.ft.toFixed(2) : isUnread(found) ? "?" : "";
};

type Asked = Record<string, (piece: { item: { text: string } }) => boolean>;
const rows = [
  ...[LENGTHS, NUMBERS].flatMap(Object.values).map((rule) => [rule.example, rule, "fits"]),
  ...[SIZES, COUNTS].flatMap((signs) => Object.keys(signs).map((example) => [example, signs, example])),
] as [string, Asked, string][];

/** What doesn't answer its own example stands below a rule that does; and without what is needed, its example reads otherwise. */
test.each(rows)("%s", (example, asked, name) => {
  const [words = "", length = ""] = example.split(/ = ?/);
  const call = words.replaceAll("|", "");
  using fits = vi.spyOn(asked, name);
  expect(feetOf(call)).toBe(/\d/.test(length) ? feetOf(`North ${length}`) : length);
  const answered = fits.mock.calls.filter((_, at) => fits.mock.results[at]!.value);
  expect(answered.map(([{ item }]) => item.text)).toContain(words.split("|")[1]);
  const whole = read(call);
  fits.mockReturnValue(false);
  expect(read(call)).not.toEqual(whole);
});

test.each(Object.values(PLACES))("$example", (place) => {
  const [words = "", length = ""] = place.example.split(/ = ?/);
  const call = words.replaceAll("|", "");
  expect(feetOf(call)).toBe(length && feetOf(`North ${length}`));
  expect(itemsOf(call).map(({ text }) => text)).toContain(words.split("|")[1]);
  const whole = itemsOf(call).map(({ kind, text }) => [kind, text]);
  using _ = vi.spyOn(place, "endOf").mockReturnValue(null);
  expect(itemsOf(`${call} `).map(({ kind, text }) => [kind, text])).not.toEqual(whole);
});
