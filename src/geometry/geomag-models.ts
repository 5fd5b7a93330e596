/// <reference types="vite/client" />
import { decodeBytes } from "./decode-bytes";

/**
 * The earth's magnetic field in its public models: gufm1 for the centuries of sail, IGRF-14 since 1900. A field is a set
 * of Schmidt semi-normalised Gauss coefficients in nanotesla: g(1,0), g(1,1), h(1,1), g(2,0) and on, so that a smaller
 * set is the beginning of a larger one.
 */
export interface FieldAt {
  g: number[];
  nmax: number;
  model: string;
}

interface GeomagTables {
  gufm1: { lmax: number; knots: number[]; coeffs: string };
  igrf: { nmax: number; epochs: number[]; coeffs: string; sv: string };
}

/** Made by scripts/geodata.mjs; a copy built without it has none. A sixth of the page's code, so it comes afterwards. */
const [fetchTables] = Object.values(
  import.meta.glob<GeomagTables>("./data/generated/geomag.json", { import: "default" }),
);
let tables: GeomagTables | undefined;

/** Whether this copy carries the models. */
export const hasModels = fetchTables !== undefined;
export const isLoaded = (): boolean => tables !== undefined;

export async function loadModels(): Promise<void> {
  tables ??= await fetchTables?.();
}

/** The models' tables; none until they are loaded. */
export const GeomagData: Partial<GeomagTables> = {
  get gufm1() {
    return tables?.gufm1;
  },
  get igrf() {
    return tables?.igrf;
  },
};

const BLEND_FROM = 1890;
const BLEND_TO = 1900;

export function coefficientsAt(t: number): FieldAt {
  const { gufm1, igrf } = models();
  if (t >= BLEND_TO) return { g: igrfAt(igrf, t), nmax: igrf.nmax, model: "IGRF-14" };
  const old = gufm1At(gufm1, t);
  if (t < BLEND_FROM) return { g: old, nmax: gufm1.lmax, model: "gufm1" };
  const w = (t - BLEND_FROM) / (BLEND_TO - BLEND_FROM);
  const first = igrfAt(igrf, BLEND_TO);
  const g = old.map((value, i) => (1 - w) * value + w * (first[i] ?? 0));
  return { g, nmax: gufm1.lmax, model: "gufm1 and IGRF-14" };
}

type Models = ReturnType<typeof decode>;
let decoded: Models | undefined;

function models(): Models {
  if (!tables) throw new Error("The geomagnetic models aren't loaded (GeomagData).");
  decoded ??= decode(tables);
  return decoded;
}

function decode({ gufm1, igrf }: GeomagTables) {
  return {
    gufm1: { ...gufm1, sets: setsOf(gufm1.coeffs, gufm1.lmax) },
    igrf: { ...igrf, sets: setsOf(igrf.coeffs, igrf.nmax), yearly: setsOf(igrf.sv, igrf.nmax)[0]! },
  };
}

function setsOf(base64: string, degree: number): number[][] {
  const view = decodeBytes(base64);
  const size = degree * (degree + 2);
  return Array.from({ length: view.byteLength / 4 / size }, (_, set) =>
    Array.from({ length: size }, (_, i) => view.getInt32((set * size + i) * 4, true) / 100),
  );
}

function gufm1At({ knots, sets }: Models["gufm1"], t: number): number[] {
  const { first, N } = splines(knots, t);
  return sets[first]!.map((_, i) => N.reduce((sum, weight, s) => sum + weight * sets[first + s]![i]!, 0));
}

function igrfAt({ epochs, sets, yearly }: Models["igrf"], t: number): number[] {
  const last = epochs.length - 1;
  if (t >= epochs[last]!) return sets[last]!.map((value, i) => value + (t - epochs[last]!) * yearly[i]!);
  let e = 0;
  while (e < last - 1 && t >= epochs[e + 1]!) e++;
  const w = (t - epochs[e]!) / (epochs[e + 1]! - epochs[e]!);
  return sets[e]!.map((value, i) => (1 - w) * value + w * sets[e + 1]![i]!);
}

/** The four cubic B-splines that aren't zero at a time: the first one's number, and their values. */
export function splines(knots: readonly number[], t: number): { first: number; N: number[] } {
  let k = 3;
  while (k < knots.length - 5 && t >= knots[k + 1]!) k++;
  const left = (j: number) => t - knots[k + 1 - j]!;
  const right = (j: number) => knots[k + j]! - t;
  const N = [1];
  for (let j = 1; j <= 3; j++) {
    let saved = 0;
    for (let r = 0; r < j; r++) {
      const temp = N[r]! / (right(r + 1) + left(j - r));
      N[r] = saved + right(r + 1) * temp;
      saved = left(j - r) * temp;
    }
    N[j] = saved;
  }
  return { first: k - 3, N };
}

const WGS84_A2 = 40680631.59; // km², both axes squared
const WGS84_B2 = 40408299.98;
const REFERENCE_RADIUS = 6371.2; // km

/** The field at the ground: its parts to the north, to the east and down, in nanotesla. */
export function field(g: readonly number[], nmax: number, lat: number, lon: number) {
  const colatitude = ((90 - lat) * Math.PI) / 180;
  const [c, s] = [Math.cos(colatitude), Math.sin(colatitude)];
  const [A, B] = [WGS84_A2 * s * s, WGS84_B2 * c * c];
  const rho = Math.sqrt(A + B);
  const r = Math.sqrt((WGS84_A2 * A + WGS84_B2 * B) / (A + B));
  // The models are round, the earth isn't: in at the geocentric latitude, and back out at the end.
  const cd = rho / r;
  const sd = (((WGS84_A2 - WGS84_B2) / rho) * c * s) / r;
  const { x, y, z } = roundField(g, nmax, { c: c * cd - s * sd, s: s * cd + c * sd, r, lon });
  return { x: x * cd + z * sd, y, z: z * cd - x * sd };
}

function roundField(g: readonly number[], nmax: number, at: { c: number; s: number; r: number; lon: number }) {
  const { c, s } = at;
  const lambda = (at.lon * Math.PI) / 180;
  const { P, Q } = legendre(nmax, c, s);
  const ratio = REFERENCE_RADIUS / at.r;
  let radial = ratio * ratio;
  let [x, y, z] = [0, 0, 0];
  let next = 0; // in g
  for (let n = 1; n <= nmax; n++) {
    radial *= ratio;
    for (let m = 0; m <= n; m++) {
      const k = indexOf(n, m);
      const G = (g[next++] ?? 0) * radial;
      const H = m > 0 ? (g[next++] ?? 0) * radial : 0;
      const [cos, sin] = [Math.cos(m * lambda), Math.sin(m * lambda)];
      const along = G * cos + H * sin;
      const across = G * sin - H * cos;
      x += along * Q[k]!;
      z -= (n + 1) * along * P[k]!;
      if (m > 0) y += s === 0 ? across * Q[k]! * c : (across * m * P[k]!) / s;
    }
  }
  return { x, y, z };
}

const indexOf = (n: number, m: number) => (n * (n + 1)) / 2 + m;

/** The Schmidt semi-normalised Legendre functions P and their derivatives Q by colatitude. */
function legendre(nmax: number, c: number, s: number): { P: number[]; Q: number[] } {
  const P = [1, c, s];
  const Q = [0, -s, c];
  for (let n = 2; n <= nmax; n++) {
    for (let m = 0; m < n; m++) {
      const D = Math.sqrt(n * n - m * m);
      const i = indexOf(n - 1, m);
      const main = (2 * n - 1) / D;
      let p = main * c * P[i]!;
      let q = main * (c * Q[i]! - s * P[i]!);
      if (m < n - 1) {
        const j = indexOf(n - 2, m); // there is none for m = n - 1
        const less = Math.sqrt((n - 1) ** 2 - m * m) / D;
        p -= less * P[j]!;
        q -= less * Q[j]!;
      }
      P.push(p);
      Q.push(q);
    }
    const f = Math.sqrt(1 - 1 / (2 * n));
    const j = indexOf(n - 1, n - 1);
    P.push(f * s * P[j]!);
    Q.push(f * (s * Q[j]! + c * P[j]!));
  }
  return { P, Q };
}
