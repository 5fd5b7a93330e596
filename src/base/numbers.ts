/**
 * Numbers as people read them, like `toLocaleString("en-US")`: a page's first use of that takes 40 ms and more, while
 * somebody waits for the map. Halves are rounded away from zero as they are read, 1.005 to 1.01, where `toFixed` rounds
 * the binary fraction just below.
 */
export function decimals(value: number, count: number): string {
  const size = Math.abs(value);
  const written = size < 0.4 * 10 ** -count ? "0" : String(size);
  if (/[^\d.]/.test(written)) return bySystem(value, count);
  const [whole = "", fraction = ""] = written.split(".");
  const cut = BigInt(whole + fraction.slice(0, count).padEnd(count, "0"));
  const text = String(fraction.charAt(count) >= "5" ? cut + 1n : cut).padStart(count + 1, "0");
  const sign = value < 0 || Object.is(value, -0) ? "-" : "";
  return sign + text.slice(0, text.length - count) + (count > 0 ? `.${text.slice(-count)}` : "");
}

/** The same with commas between thousands. */
export function grouped(value: number, count = 0): string {
  const [whole = "", fraction] = decimals(value, count).split(".");
  const thousands = whole.replace(/\d(?=(\d{3})+$)/g, "$&,");
  return fraction === undefined ? thousands : `${thousands}.${fraction}`;
}

/** "1 file", "3 files". */
export const counted = (count: number, one: string, many = `${one}s`): string => `${count} ${count === 1 ? one : many}`;

/** For what is written with an exponent, or is no number: no survey comes near. */
const bySystem = (value: number, count: number): string =>
  value.toLocaleString("en-US", { minimumFractionDigits: count, maximumFractionDigits: count, useGrouping: false });
