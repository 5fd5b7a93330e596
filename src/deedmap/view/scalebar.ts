import { fmt } from "../format";

/** A round length near `x`: 1, 2 or 5 times a power of ten. */
export function niceStep(x: number): number {
  const power = 10 ** Math.floor(Math.log10(x));
  const m = x / power;
  return power * (m < 1.5 ? 1 : m < 3.5 ? 2 : m < 7.5 ? 5 : 10);
}

/** A bar of about 110 pixels. `unit` is "m", "ch", or a foot under the short name that it's labelled with. */
export function scaleBar(k: number, unit: string, perFoot: number): { px: number; label: string } {
  const length = niceStep((110 / k) * perFoot);
  return { px: (length / perFoot) * k, label: lengthLabel(length, unit) };
}

function lengthLabel(length: number, unit: string): string {
  if (unit === "ch") return `${fmt(length, length < 1 ? 2 : 0)} ch`;
  const [many, name] = unit === "m" ? [1000, "km"] : [5280, "mi"];
  if (length >= many) return `${fmt(length / many, length % many ? 1 : 0)} ${name}`;
  return `${fmt(length, length < 1 ? 1 : 0)} ${unit}`;
}
