import { joinPath } from "../base";
import { type Fields, recordsIn } from "./routes/files";
import { isBelow, LIBRARY, PROJECTS } from "./routes/paths";

/** The starter job: an example project that the page and the server each give a first visitor. */
export const STARTER_NAME = "mount-desert-tax-map-3";
export const STARTER_FOLDER = `${PROJECTS}/${STARTER_NAME}`;
export const SAMPLE_MAP = `${STARTER_FOLDER}/tax-map-3.deedmap`;
export const SAMPLE_CHAIN = `${STARTER_FOLDER}/lots-abc.chain`;
export const STARTER_FILES = [SAMPLE_MAP, `${STARTER_FOLDER}/EXAMPLETAXMAP.pdf`, SAMPLE_CHAIN];

/** The library files that the starter job needs: its chain's documents, and its map's deed drawings. */
export function starterDocuments(chain: Fields | null, map: Fields | null): string[] {
  const documents = recordsIn(chain?.events).flatMap(({ documents }) => recordsIn(documents));
  const named = [...documents.map(({ path }) => path), ...recordsIn(map?.layers).map(({ src }) => src)];
  const paths = named.map((path) => joinPath(STARTER_FOLDER, String(path ?? "")));
  return [...new Set(paths)].filter((path) => isBelow(LIBRARY, path));
}
