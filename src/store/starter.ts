import { type Fields, isRecord } from "./routes/files";
import { isBelow, LIBRARY, normPath, PROJECTS } from "./routes/paths";

/** The starter job: an example project that the page and the server each give a first visitor. */
export const STARTER_NAME = "mount-desert-tax-map-3";
export const STARTER_FOLDER = `${PROJECTS}/${STARTER_NAME}`;
export const SAMPLE_MAP = `${STARTER_FOLDER}/tax-map-3.deedmap`;
export const SAMPLE_CHAIN = `${STARTER_FOLDER}/lots-abc.chain`;
export const STARTER_FILES = [SAMPLE_MAP, `${STARTER_FOLDER}/EXAMPLETAXMAP.pdf`, SAMPLE_CHAIN];

/** The library documents that the starter chain names. */
export function starterDocuments(chain: Fields | null): string[] {
  const events = recordsIn(chain?.events);
  const paths = events
    .flatMap(({ documents }) => recordsIn(documents))
    .map(({ path }) => normPath(STARTER_FOLDER, String(path ?? "")));
  return [...new Set(paths)].filter((path) => isBelow(LIBRARY, path));
}

const recordsIn = (list: unknown): Fields[] => (Array.isArray(list) ? list.filter(isRecord) : []);
