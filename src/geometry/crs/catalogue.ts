import { CorvaneCRSData, type ZoneTable } from "./tables";
import type { CoordinateSystem, GeographicSystem, GridUnit } from "./types";

/** Meters in one unit. */
export const UNIT: Readonly<Record<GridUnit, number>> = Object.freeze({ m: 1, ftUS: 1200 / 3937, ft: 0.3048 });
export const UNIT_NAME: Readonly<Record<GridUnit, string>> = Object.freeze({
  m: "meters",
  ftUS: "US survey feet",
  ft: "international feet",
});
export const UNIT_SHORT: Readonly<Record<GridUnit, string>> = Object.freeze({ m: "m", ftUS: "sft", ft: "ft" });

interface Catalogue {
  systems: CoordinateSystem[];
  byId: Map<string, CoordinateSystem>;
}

let made: Catalogue | undefined;

function catalogue(): Catalogue {
  if (!made) {
    const systems = systemsOf(CorvaneCRSData);
    made = { systems, byId: new Map(systems.map((system) => [system.id, system])) };
  }
  return made;
}

/** Every system, in the order that menus show. The entries are shared: read them only. */
export const list = (): CoordinateSystem[] => [...catalogue().systems];

export const get = (id: string | null | undefined): CoordinateSystem | null => catalogue().byId.get(id ?? "") ?? null;

function systemsOf({ spcs83, spcs27, ldp }: Omit<ZoneTable, "proj">): CoordinateSystem[] {
  return [
    ...GEOGRAPHIC,
    ...spcs83.map(
      ({ area, ...zone }): CoordinateSystem => ({ ...zone, kind: "spcs83", name: statePlane("1983", zone) }),
    ),
    ...spcs27.map((zone): CoordinateSystem => {
      return { ...zone, kind: "spcs27", name: statePlane("1927 (NAD27)", zone), nad27: true };
    }),
    ...ldp.map((zone): CoordinateSystem => ({ ...zone, kind: "ldp", name: lowDistortionName(zone) })),
    ...Array.from({ length: 60 }, (_, i) => [utm(i + 1, "NAD83"), utm(i + 1, "WGS84")]).flat(),
  ];
}

const GEOGRAPHIC: GeographicSystem[] = [
  {
    id: "geo:nad83",
    kind: "geographic",
    name: "Latitude and longitude, NAD83",
    proj4: "+proj=longlat +datum=NAD83 +no_defs",
  },
  {
    id: "geo:wgs84",
    kind: "geographic",
    name: "Latitude and longitude, WGS84 (GPS, Google Earth)",
    proj4: "+proj=longlat +datum=WGS84 +no_defs",
  },
  {
    id: "geo:nad27",
    kind: "geographic",
    name: "Latitude and longitude, NAD27 (old plats)",
    proj4: "+proj=longlat +ellps=clrk66 +no_defs",
    nad27: true,
  },
];

const zoneName = (state: string, zone: string) => (zone === "(single zone)" ? state : `${state} ${zone}`);

function statePlane(year: string, { state, zone, fips }: { state: string; zone: string; fips: string }): string {
  return `State Plane ${year}, ${zoneName(state, zone)} (${fips})`;
}

const FAMILIES = new Map([
  ["WISCRS", "Wisconsin County (WISCRS)"],
  ["InGCS", "Indiana County (InGCS)"],
  ["IaRCS", "Iowa Regional (IaRCS)"],
  ["KS RCS", "Kansas Regional (KS RCS)"],
  ["OCRS", "Oregon (OCRS)"],
  ["CS2000", "Maine CS2000"],
]);

function lowDistortionName({ family, zone }: { family: string; zone: string }): string {
  const title = `${FAMILIES.get(family)}, ${zone}`;
  if (family === "InGCS") return `${title} County`;
  if (family === "WISCRS") return `${title} ${zone.includes(" and ") ? "counties" : "County"}`;
  return family === "OCRS" ? `${title} zone` : title;
}

function utm(zone: number, datum: "NAD83" | "WGS84"): CoordinateSystem {
  return {
    id: `utm:${datum.toLowerCase()}:${zone}`,
    kind: "utm",
    name: `UTM zone ${zone}N, ${datum}`,
    proj4: `+proj=utm +zone=${zone} +datum=${datum} +units=m +no_defs`,
    zone,
    datum,
  };
}

/** A system's name for tight places. */
export function short(id: string): string {
  const system = get(id);
  switch (system?.kind) {
    case "spcs83":
      return `${zoneName(system.state, system.zone)} ${system.fips}`;
    case "spcs27":
      return `${zoneName(system.state, system.zone)} NAD27`;
    case "ldp":
      return `${system.family} ${system.zone}`;
    case "utm":
      return `UTM ${system.zone}N ${system.datum}`;
    case "geographic":
      return system.id.slice("geo:".length).toUpperCase();
    default:
      return "";
  }
}

const INTERNATIONAL_FOOT_STATES = ["AZ", "MI", "MT", "ND", "OR", "SC", "UT"];

/** The unit that a system's own law names, or null where there is none. */
export function legalFoot(id: string): GridUnit | null {
  const system = get(id);
  if (!system || system.kind === "utm" || system.kind === "geographic") return null;
  if (system.kind === "spcs27") return "ftUS";
  if (system.kind === "ldp" && system.family === "CS2000") return "m";
  return INTERNATIONAL_FOOT_STATES.includes(system.st) ? "ft" : "ftUS";
}

/** The grid unit that goes with a project's linear unit. */
export function unitFor(linear?: string | null): GridUnit {
  return linear === "m" || linear === "ft" ? linear : "ftUS";
}
