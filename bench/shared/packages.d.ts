/** Installed only where something is measured against them: the types are checked without theirs. */
declare module "dxf-parser";
declare module "fflate";
declare module "ol/*";
declare module "pouchdb-browser";
