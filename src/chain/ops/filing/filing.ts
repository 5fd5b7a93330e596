/** What the agent's filing tools ask before they change a chain: each answers with a refusal's words, or with nothing. */
import { counted } from "../../../base";
import { list, textOf } from "../../model/text";
import type { DocumentEntry, EventRecord } from "../../types";

export { exceptionTaken } from "./exception-taken";
export { oldestDeedOn, originProblem } from "./origin";

/** The document that a choice names: by its place, counted from 1, or by how its sha256 begins. */
export function pickDocument(event: EventRecord, which?: unknown): DocumentEntry {
  const { id } = event;
  const documents = list(event.documents);
  if (documents.length === 0) throw new Error(`Event ${id} has no document to annotate. Attach one first.`);
  const choice = which === true ? "" : textOf(which).trim();
  if (!choice) return documents[0]!;
  if (/^\d{1,4}$/.test(choice)) {
    const count = counted(documents.length, "document");
    const entry = documents[Number(choice) - 1];
    if (!entry) throw new Error(`Event ${id} has ${count}; there is no document ${choice}.`);
    return entry;
  }
  const entry = choice.length < 4 ? undefined : documents.find(({ sha256 }) => textOf(sha256).startsWith(choice));
  if (!entry) throw new Error(`No document "${choice}" on ${id}.`);
  return entry;
}
