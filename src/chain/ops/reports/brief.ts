/**
 * The job's brief: the owner's instructions for the agent, which the server writes beside the project's map. A brief that
 * can't be read is none, never a reason to refuse anything.
 */
import { isRecord } from "../../../base";
import { type Host, host } from "../../host";
import { STREET_KINDS } from "../../model/places/street-names";
import { streetKey, streetText } from "../../model/places/streets";
import { list, textOf } from "../../model/text";
import type { JobBrief } from "../../types";
import { lineLot, lotKey } from "./lot-labels";

/** An order's text is shown to the agent with every answer. */
const ORDER_LENGTH = 600;

export function readBrief(file: string | null | undefined, briefFile?: string): JobBrief | null {
  const machine = host();
  if (!machine) return null;
  try {
    const path = briefFile ? machine.path.resolve(briefFile) : file && briefBeside(machine, file);
    const brief = path ? readJson(machine, path) : null;
    return isRecord(brief) ? briefFrom(brief) : null;
  } catch {
    return null;
  }
}

/** "31/17": a lot as the brief writes it, keyed as the chain's lines are. */
export function briefKey(lot: unknown): string | null {
  const text = textOf(lot).trim();
  if (!text) return null;
  const named = /^([a-z0-9][a-z0-9.-]*)\s*\/\s*([a-z0-9][a-z0-9.-]*(?:\s+[a-z])?)$/i.exec(text);
  return named ? lotKey(named[1]!, named[2]!) : lineLot({ name: text });
}

/** The pairs of street keys that the owner said are one road. */
export function sameStreetsOf(value: unknown): [string, string][] {
  const pairs: [string, string][] = [];
  for (const entry of list(value)) {
    const streets = list(isRecord(entry) ? entry.streets : null);
    const [one, other, ...more] = streets.map(sameStreetKey).filter((key) => key !== null);
    if (one && other && one !== other && more.length === 0) pairs.push([one, other]);
  }
  return pairs;
}

export function sameStreetsHere(file: string | null | undefined): [string, string][] {
  return (file && readBrief(file)?.sameStreets) || [];
}

/**
 * The brief beside a chain, called after its map. Several jobs may share a folder: the map that names this chain then
 * tells which is meant.
 */
function briefBeside(machine: Host, file: string): string | null {
  const { fs, path } = machine;
  const chain = path.resolve(file);
  const folder = path.dirname(chain);
  let names = fs.readdirSync(folder).filter((name) => /\.deedmap\.brief$/i.test(name));
  if (names.length > 1) {
    const chainName = path.basename(chain);
    names = names.filter(
      (name) => chainNamedBy(machine, path.join(folder, name.replace(/\.brief$/i, ""))) === chainName,
    );
  }
  return names.length === 1 ? path.join(folder, names[0]!) : null;
}

function chainNamedBy(machine: Host, mapFile: string): string | null {
  try {
    const map = readJson(machine, mapFile);
    // The map may have been saved on another system.
    return isRecord(map) && typeof map.chain === "string" ? map.chain.split(/[\\/]/).at(-1)! : null;
  } catch {
    return null;
  }
}

function readJson({ fs }: Host, path: string): unknown {
  return JSON.parse(fs.readFileSync(path, "utf8").replace(/^\uFEFF/, ""));
}

function briefFrom(brief: Record<string, unknown>): JobBrief {
  return {
    mode: brief.mode === "directed" ? "directed" : "blanket",
    lots: lotKeys([...list(brief.lots), ...list(brief.lots_named)]),
    abutters: abuttersOf(brief.abutters),
    orders: list(brief.orders)
      .filter(isRecord)
      .map(({ key, status, text, lots }) => ({
        key: textOf(key),
        status: textOf(status) || "open",
        text: textOf(text).slice(0, ORDER_LENGTH),
        lots: lotKeys(list(lots)),
      })),
    exclude: lotKeys(list(brief.exclude)),
    target: typeof brief.target === "string" ? brief.target : "",
    sameStreets: sameStreetsOf(brief.same_streets),
  };
}

/** "on", "off", or which abutters to look at, in the owner's own words. */
function abuttersOf(value: unknown): string {
  if (value === false) return "off";
  const text = typeof value === "string" ? value.trim() : "";
  return /^(?:on|off)$/i.test(text) ? text.toLowerCase() : text || "on";
}

function lotKeys(lots: readonly unknown[]): string[] {
  return [...new Set(lots.map(briefKey).filter((key) => key !== null))];
}

function sameStreetKey(street: unknown): string | null {
  const text = streetText(textOf(street).trim());
  const named = new RegExp(`^(.*\\S)\\s+(${STREET_KINDS})\\.?$`, "is").exec(text);
  return named && streetKey(named[1], named[2]);
}
