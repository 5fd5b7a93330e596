/** A map's features as files for other programs, and point files read back. The code comes when it is first asked for. */
export const loadGeoExport = async () => (await import("./export")).GeoExport;
