/** The store's door for what runs without a page: the firm's server, and the program that makes the starter job. */

export { noteKey } from "../chain";
export { CorvaneApiLevel } from "./api-level";
export { noteHash } from "./export/notes";
export { withoutBearers, withoutKeys, withoutSecrets } from "./export/secrets";
export { winBad } from "./project/paths";
export { type Answer, answer } from "./routes";
export {
  allows,
  asMacFinds,
  type FileStore,
  nothingBeside,
  type Over,
  Refusal,
  readRecord,
  type StoredFile,
  type WriteMore,
} from "./routes/files";
export {
  inOutbox,
  isBelow,
  isHidden,
  isProjectFolder,
  LIBRARY,
  mediaType,
  names,
  OUTBOX,
  PROJECTS,
  projectOf,
  SHOWN_TYPES,
} from "./routes/paths";
export { bodyOf, type Place, type Request } from "./routes/place";
export { noProject, type Outline, outlineOf, projectsIn } from "./routes/projects";
export { isRead } from "./server-send";
export { canBeSent } from "./server-session";
export * from "./starter";
