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
import { freeJob, safeJob } from "./folder-names";
import { inspect, inspectAsync, inspectFile } from "./inspect";
import { pack, packFile } from "./pack";
import { looksLikePath, normPath, relPath } from "./paths";
import { unpack } from "./unpack";
import { entryData, zipRead } from "./zip-read";
import { zipEach, zipWrite } from "./zip-write";

/** What answers at once. */
export const members = {
  looksLikePath,
  inspect,
  safeJob,
  zipWrite,
  zipRead,
  crc32,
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

/** What takes time anyway. */
export const slow = { freeJob, pack, packFile, inspectAsync, inspectFile, unpack, zipEach, entryData, sha256 };
