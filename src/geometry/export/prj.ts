/** A projected system's .prj text, given in meters, for the same system in feet. Other texts stay as they are. */
export function prjFor(wkt: string, units: string | null | undefined): string;
export function prjFor(wkt: string | null | undefined, units: string | null | undefined): string | null | undefined;
export function prjFor(wkt: string | null | undefined, units: string | null | undefined): string | null | undefined {
  if (!wkt || !units || units === "m" || !wkt.startsWith("PROJCS")) return wkt;
  const survey = units === "ftUS";
  const foot = survey ? 1200 / 3937 : 0.3048;
  return wkt
    .replace(
      /(PARAMETER\["False_(?:Easting|Northing)",)(-?[\d.eE+-]+)\]/g,
      (_, start, meters) => `${start}${shortDecimal(Number(meters) / foot)}]`,
    )
    .replace(/UNIT\["Meter",1\.0\]\]$/, survey ? 'UNIT["Foot_US",0.3048006096012192]]' : 'UNIT["Foot",0.3048]]')
    .replace(/^PROJCS\["([^"]*)"/, (_, name) => `PROJCS["${name}${survey ? "_FtUS" : "_Ft"}"`);
}

const shortDecimal = (value: number) => value.toFixed(8).replace(/0+$/, "").replace(/\.$/, ".0");
