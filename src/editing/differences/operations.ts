import type { FieldsOf, OperationName } from "../../chain/types";

/**
 * What a field names, and so what must still read as the user saw it: a deed, or only the card that it is known by; a lot, or
 * its title, which is the lot with all its deeds; the lots that go by a name; or what a deed holds.
 */
export type Named = "deed" | "card" | "lot" | "title" | "lots called" | "exception" | "annotation" | "document";

interface Row<Name extends OperationName> {
  names: { [Field in keyof FieldsOf<Name>]?: Named };
  /** Made once more with a word corrected, it would stand twice. */
  isNew?: true;
}

/** Every change to a chain, by what it acts on. */
export const OPERATIONS: { [Name in OperationName]: Row<Name> } = {
  target: { names: { target: "lots called" } },
  notException: { names: { event: "deed", words: "exception", also: "exception" } },
  add: { names: { line: "title" }, isNew: true },
  split: { names: { from: "title", before: "lot", after: "lot", event: "deed" }, isNew: true },
  merge: { names: { from: "title", into: "title", event: "deed" }, isNew: true },
  amend: { names: { event: "deed", line: "lot", before: "deed", after: "deed" } },
  order: { names: { event: "deed", before: "deed", after: "deed" } },
  remove: { names: { event: "deed" } },
  aside: { names: { event: "deed" } },
  unaside: { names: { line: "lot" } },
  asideFile: { names: {} },
  asideAttach: { names: {} },
  lineAdd: { names: { from: "lot", before: "lot", after: "lot" }, isNew: true },
  lineNote: { names: { id: "lot" } },
  lineSide: { names: { id: "lot" } },
  lineRename: { names: { id: "lot" } },
  lotName: { names: { members: "lot" } },
  record: { names: {} },
  markCurrent: { names: { line: "title", event: "deed" } },
  lineMove: { names: { id: "lot", before: "lot", after: "lot" } },
  lineEnd: { names: { id: "title" } },
  lineRemove: { names: { id: "lot" } },
  attach: { names: { event: "card" } },
  detach: { names: { event: "card", sha256: "document", path: "document" } },
  annotate: { names: { event: "card", annotation: "annotation" }, isNew: true },
  unannotate: { names: { event: "card", id: "annotation" } },
  revert: { names: {} },
  rebase: { names: { id: "lot", onto: "lot", at: "deed" } },
  ruleOut: { names: { lot: "lot", held_by: "deed" } },
  park: { names: { lot: "lot", held_by: "deed" } },
  setAside: { names: { lot: "lot", held_by: "deed" } },
  reopenMeeting: { names: { lot: "lot", held_by: "deed" } },
  join: { names: { event: "deed", lines: "lot", parent: "lot" } },
};
