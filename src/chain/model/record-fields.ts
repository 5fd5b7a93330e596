/**
 * The fields of each kind of record in a chain, in the order in which they are written. Any other is a newer version's: it is kept,
 * and may name a lot.
 */
import { EVENT_FIELDS } from "../records/event-fields";

// biome-ignore format: a table reads best in rows
export const FIELDS = {
  chain: ["chain", "title", "job", "target", "example", "notes", "rev", "lines", "events", "revisions", "lot_names",
    "asides", "searches", "recitals", "explanations", "current_listings"],
  line: ["id", "name", "from", "ended", "notes"],
  ended: ["date", "reason"],
  event: ["id", "line", "instrument", "merges", "documents", "filed_at", ...EVENT_FIELDS],
  document: ["path", "sha256", "type", "bytes", "pages", "label", "source", "added", "annotations"],
  annotation: ["id", "page", "quote", "occurrence", "rects", "target", "certainty", "note"],
  target: ["kind", "ids", "role"],
  exception: ["key", "kind", "words", "to", "when", "citation", "area", "description", "status", "traced", "why", "bounds",
    "settled", "none", "none_by", "none_ruled", "set_aside"],
  settled: ["lot", "line", "status", "why", "by", "at", "ruled"],
  slip: ["key", "kind", "words", "likely", "evidence", "effect", "status", "cured_by", "why", "ruled"],
  aside: ["id", "about", "date", "kind", "grantor", "grantee", "instrument", "description", "notes", "why", "sources",
    "status", "documents"],
  listing: ["id", "line", "event", "book", "page", "number", "kind", "source", "address", "read", "owner", "none", "note",
    "at", "by"],
  search: ["id", "about", "direction", "index", "names", "registry", "first", "last", "records_from",
    "records_from_source", "found", "refs", "not_run", "tool_fault", "note", "at", "by"],
  recital: ["id", "event", "key", "citation", "page", "quote", "at", "by"],
  explanation: ["id", "about", "cause", "record", "note", "at", "by"],
} as const;
