/** Where basemap tiles come from. The desktop app lets the page reach these hosts and no others. */
export const BASEMAP_HOSTS = {
  usgs: "basemap.nationalmap.gov",
  osm: "tile.openstreetmap.org",
  imagery: "server.arcgisonline.com",
} as const;
