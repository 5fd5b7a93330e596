import type { SolvedDrawing } from "./drawing-types";

// Deeds in short, for tests.

export const UNKNOWN = { status: "unknown" };

/** A drawing in short: "A>B N 90 E, 100 ft" is a line, numbered L1, L2 …; "?" a value the deed doesn't give, with its words ("? by the fence"). */
export function drawing(lines: (string | object)[], more: object = {}) {
  const calls = lines.map((line, i) => {
    if (typeof line !== "string") return { id: `L${i + 1}`, ...line };
    const [, from, to, bearing, distance] = /^(\w+)>(\w+)(?: (.*), (.*))?$/.exec(line)!;
    const call = bearing && { bearing: wording(bearing), distance: wording(distance!) };
    return { id: `L${i + 1}`, from, to, call };
  });
  const ids = [...new Set(calls.flatMap((call) => ["from" in call && call.from, "to" in call && call.to]))];
  return {
    descdraw: "0.2",
    points: ids.filter(Boolean).map((id) => ({ id })),
    lines: calls,
    figures: [] as unknown[],
    ...more,
  };
}

const wording = (text: string) => (text.startsWith("?") ? { ...UNKNOWN, text: text.slice(2) } : text);

export const lot = (count: number) => ({
  figures: [{ id: "F", lines: Array.from({ length: count }, (_, i) => `L${i + 1}`) }],
});

export const curve = (from: string, to: string, elements: object, call: object = {}) => ({
  from,
  to,
  kind: "curve",
  call: { ...call, curve: { direction: "right", ...elements } },
});

export const messages = ({ issues }: SolvedDrawing) => issues.map(({ level, message }) => `${level}: ${message}`);
