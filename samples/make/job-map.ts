/** The job's map: the tax sheet, today's lots over it, and three old deeds drawn from their own calls. */
import { formatVariation, loadCorvaneCRS } from "../../src/geometry";
import type { Bounds } from "./bounds";
import { byTheClock } from "./clock";
import { drawn } from "./deeds";
import type { Job } from "./job-chain";
import { cornerAt, corners, edges, lots } from "./land";
import { calibration, placement, TIED, tieOf } from "./tax-map";

const CorvaneCRS = await loadCorvaneCRS();

const US_SURVEY_FOOT = 1200 / 3937;
const SHEET = "tax-map-3";

export function jobMap(chain: string, sheet: string, drawings: Job["drawings"]): Record<string, unknown> {
  return {
    deedmap: "0.1",
    title: "Wescombe Cove: Tax Map 3",
    chain,
    units: { linear: "us_ft", decimals: 2, bearing: "second", stated: true },
    geo: place(),
    layers: [
      {
        id: SHEET,
        name: "Tax Map 3",
        type: "raster",
        src: sheet,
        page: 1,
        role: "taxmap",
        visible: true,
        opacity: 0.85,
        locked: true,
        placement,
        calibration,
        notes: "The town's sheet of April 1, 2024. It was traced from air photographs and is good to a foot or two.",
      },
      lotsLayer(),
      drawing("wescombe-farm-1872", "Wescombe farm, deed of 1872", drawings.farm, drawn.farm, "#d9480f"),
      drawing("carrow-pasture-1876", "Carrow pasture, deed of 1876", drawings.pasture, drawn.pasture, "#7048e8"),
      drawing("schoolhouse-1883", "Schoolhouse lot, deed of 1883", drawings.schoolhouse, drawn.schoolhouse, "#1971c2"),
    ],
  };
}

function place(): unknown {
  const spec = {
    crs: "EPSG:26983",
    units: "ftUS",
    at: { e: 0, n: 0 },
    E: 1_044_000,
    N: 227_000,
    north: "grid",
    ground: { elevation_ft: 40, geoid_m: -25.4 },
    note: "An invented place: no survey ties this map to the ground.",
  };
  return byTheClock("2025-03-05T15:20:00Z", () => CorvaneCRS.makeGeo(spec, US_SURVEY_FOOT));
}

function lotsLayer(): Record<string, unknown> {
  const ties = TIED.map((key) => ({
    mon: cornerAt(key).id,
    ...tieOf(key),
  }));
  const rms = Math.sqrt(ties.reduce((sum, { miss }) => sum + miss ** 2, 0) / ties.length);
  return {
    id: "lots",
    name: "Lots",
    type: "lots",
    visible: true,
    opacity: 1,
    locked: true,
    placement: { e: 0, n: 0, rotation: 0 },
    monuments: [...corners.values()].map(({ id, words, kind, e, n, certainty }) => ({
      id,
      name: words,
      kind,
      at: [rounded(e), rounded(n)],
      certainty,
    })),
    lines: edges.map(({ id, name, from, to, certainty, why }) => ({
      id,
      name,
      from: cornerAt(from).id,
      to: cornerAt(to).id,
      certainty,
      ...(why && { why }),
    })),
    lots: lots.map(({ id, name, corners: keys }) => ({
      line: id,
      corners: keys.map((key) => cornerAt(key).id),
      label: name,
    })),
    tie: {
      method: "sheet",
      sheet: SHEET,
      corners: ties,
      rms: rounded(rms),
      sheet_placement: placement,
      note: "Eight corners found on the sheet.",
    },
  };
}

/** Put away at first: over today's lots it would hide their names. */
function drawing(id: string, name: string, src: string, bounds: Bounds, color: string) {
  const { e, n } = cornerAt(bounds.start);
  return {
    id,
    name,
    type: "descdraw",
    src,
    visible: false,
    opacity: 1,
    locked: true,
    color,
    placement: { e: rounded(e), n: rounded(n), rotation: 0 },
    variation: formatVariation(-bounds.manner.needle),
  };
}

const rounded = (feet: number): number => Number(feet.toFixed(8));
