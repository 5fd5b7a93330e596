import { build, FORMATS } from "./build";
import { dbf } from "./dbf";
import { parsePoints } from "./point-file";
import { prjFor } from "./prj";
import { shpFiles } from "./shapefile";

/** A map's monuments, lines and lots as files for CAD, GIS and data collectors, and point files read back. */
export const GeoExport = { FORMATS, build, parsePoints, prjFor, dbf, shpFiles };
