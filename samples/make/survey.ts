/** A parcel's outline as the surveyor of its day put it on paper: rounded to what the instruments gave, and closing. */
import type { Point } from "./land";
import { inWords } from "./numbers";

export interface Leg {
  /** As the deed writes them. */
  bearing: string;
  distance: string;
  /** Degrees clockwise from the map's north, and feet, as the words come out. */
  azimuth: number;
  feet: number;
}

export interface Manner {
  /** How far west of the map's north the needle pointed, in degrees. */
  needle: number;
  /** The finest bearing, in degrees, and the finest distance, in feet. */
  degrees: number;
  feet: number;
  bearing(azimuth: number): string;
  distance(feet: number): string;
}

const LINK = 0.66;

export const rodsAndLinks = (needle: number): Manner => ({
  needle,
  degrees: 0.25,
  feet: LINK,
  bearing: quarterDegrees,
  distance: (feet) => oldMeasure(feet, 25, "rod"),
});

export const chainsAndLinks = (needle: number): Manner => ({
  ...rodsAndLinks(needle),
  distance: (feet) => oldMeasure(feet, 100, "chain"),
});

/** A compass and a steel tape. */
export const tape = (needle: number): Manner => ({
  needle,
  degrees: 0.25,
  feet: 0.5,
  bearing: (azimuth) =>
    quadrant(azimuth, (angle) => {
      const minutes = Math.round((angle % 1) * 60);
      return `${Math.floor(angle)} degrees${minutes ? ` ${minutes} minutes` : ""}`;
    }),
  distance: (feet) => `${inWords(Math.floor(feet))}${feet % 1 ? " and one-half" : ""} (${feet.toFixed(1)}) feet`,
});

export const transit: Manner = {
  needle: 0,
  degrees: 1 / 60,
  feet: 0.1,
  bearing: (azimuth) => quadrant(azimuth, (angle) => `${sexagesimal(angle, 2)}`),
  distance: (feet) => `${feet.toFixed(1)} feet`,
};

export const totalStation: Manner = {
  needle: 0,
  degrees: 1 / 3600,
  feet: 0.01,
  bearing: (azimuth) => quadrant(azimuth, (angle) => sexagesimal(angle, 3)),
  distance: (feet) => `${feet.toFixed(2)} feet`,
};

/** The courses round an outline, from its first corner back to it. */
export function surveyed(outline: readonly Point[], manner: Manner): Leg[] {
  const choices = outline.map((from, i) => readings(from, outline[(i + 1) % outline.length]!, manner));
  return closing(choices, manner.feet).map(({ azimuth, feet }) => ({
    azimuth,
    feet,
    bearing: manner.bearing((azimuth + manner.needle + 360) % 360),
    distance: manner.distance(feet),
  }));
}

interface Reading extends Point {
  azimuth: number;
  feet: number;
}

/** What the compass and the chain could have read on one course, the nearest first. */
function readings(from: Point, to: Point, { needle, degrees, feet }: Manner): Reading[] {
  const length = Math.hypot(to.e - from.e, to.n - from.n);
  const azimuth = (Math.atan2(to.e - from.e, to.n - from.n) * 180) / Math.PI;
  return near(azimuth + needle, degrees).flatMap((read) =>
    near(length, feet).map((walked) => {
      const turn = ((read - needle) * Math.PI) / 180;
      return { azimuth: read - needle, feet: walked, e: walked * Math.sin(turn), n: walked * Math.cos(turn) };
    }),
  );
}

function near(value: number, step: number): number[] {
  const nearest = Math.round(value / step);
  const other = value / step > nearest ? nearest + 1 : nearest - 1;
  return [nearest, other].map((count) => Number((count * step).toFixed(9)));
}

/**
 * Of the readings of every course, those that come back to the beginning. A surveyor balanced his field notes so before
 * he wrote the deed, and was content when the end missed by no more than his measure could tell. Two courses are changed at a time.
 */
function closing(choices: Reading[][], within: number): Reading[] {
  const taken = choices.map(([nearest]) => nearest!);
  const end = { e: 0, n: 0 };
  for (const { e, n } of taken) [end.e, end.n] = [end.e + e, end.n + n];
  for (let better = true; better && Math.hypot(end.e, end.n) > within; ) {
    better = false;
    for (let i = 0; i < taken.length; i++)
      for (let j = i + 1; j < taken.length; j++)
        for (const one of choices[i]!)
          for (const other of choices[j]!) {
            const e = end.e + one.e - taken[i]!.e + other.e - taken[j]!.e;
            const n = end.n + one.n - taken[i]!.n + other.n - taken[j]!.n;
            if (Math.hypot(e, n) > Math.hypot(end.e, end.n) - 1e-6) continue;
            [taken[i], taken[j], end.e, end.n, better] = [one, other, e, n, true];
          }
  }
  return taken;
}

const FRACTIONS = ["", "¼", "½", "¾"];

const quarterDegrees = (azimuth: number): string =>
  quadrant(azimuth, (angle) => {
    const quarters = Math.round(angle * 4);
    return `${Math.floor(quarters / 4)}${FRACTIONS[quarters % 4]}°`;
  });

function quadrant(azimuth: number, write: (angle: number) => string): string {
  const isNorth = azimuth <= 90 || azimuth >= 270;
  const angle = isNorth ? Math.min(azimuth, 360 - azimuth) : Math.abs(180 - azimuth);
  return `${isNorth ? "North" : "South"} ${write(angle)} ${azimuth <= 180 ? "East" : "West"}`;
}

function sexagesimal(angle: number, parts: number): string {
  const unit = 60 ** (parts - 1);
  const total = Math.round(angle * unit);
  const two = (number: number) => String(number).padStart(2, "0");
  const minutes = Math.floor((total * 60) / unit) % 60;
  return `${two(Math.floor(total / unit))}°${two(minutes)}'${parts === 3 ? `${two(total % 60)}"` : ""}`;
}

/** "thirty-one rods and twelve links" */
function oldMeasure(feet: number, linksPerUnit: number, unit: string): string {
  const links = Math.round(feet / LINK);
  const [whole, rest] = [Math.floor(links / linksPerUnit), links % linksPerUnit];
  const some = (count: number, name: string) => count && `${inWords(count)} ${name}${count === 1 ? "" : "s"}`;
  return [some(whole, unit), some(rest, "link")].filter(Boolean).join(" and ");
}
