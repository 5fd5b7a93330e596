import {
  exportChain,
  exportMap,
  exportScrubber,
  finishedChain,
  mentions,
  noteHash,
  noteKey,
  noteRisk,
  referenced,
} from "../export";
import { crc32, sha256 } from "./checksums";
import { OUTSIDE } from "./gather";
import { inspect, inspectAsync } from "./inspect";
import { FORMAT, MAJOR } from "./manifest";
import { pack } from "./pack";
import { looksLikePath, normPath, relPath } from "./paths";
import { safeJob, unpack } from "./unpack";
import { entryData, zipRead } from "./zip-read";
import { zipEach, zipWrite } from "./zip-write";

/** The project file that carries a whole job between devices, and the finished export that goes to a client. */
export const CorvaneProject = {
  FORMAT,
  MAJOR,
  OUTSIDE,
  pack,
  looksLikePath,
  inspect,
  inspectAsync,
  unpack,
  safeJob,
  zipWrite,
  zipEach,
  zipRead,
  entryData,
  crc32,
  sha256,
  relPath,
  normPath,
  referenced,
  mentions,
  finishedChain,
  exportChain,
  exportMap,
  noteKey,
  noteHash,
  noteRisk,
  exportScrubber,
};
