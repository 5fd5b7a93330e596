/** Reading JSON of unknown shape: what isn't a record or a list of records reads as an empty one. */
import { listOf } from "../../base";
import { isRecord, type Json } from "../project/json";

export const recordOf = (value: unknown): Json => (isRecord(value) ? value : {});
export const records = (value: unknown): Json[] => listOf(value).filter(isRecord);
