import { counted } from "../../../base";
import { deedCalled, list, textOf } from "../../../chain";
import { isSure } from "../../../frame";
import { eventIn } from "../../differences/look";
import type { MenuLook } from "../../types";
import type { FormKit } from "../kit";
import { undoWithKeys } from "../pieces";

/** `key` is the document's sha256, else its path. */
export async function detachDocument(kit: FormKit, id: string, key: string, look?: MenuLook | null): Promise<void> {
  const seen = kit.seenIn(look);
  const event = seen && eventIn(seen.saw, id);
  const document = key ? list(event?.documents).find(({ sha256, path }) => sha256 === key || path === key) : null;
  if (!event || !document) return;
  const called = deedCalled(event);
  const { sha256, path, annotations } = document;
  const label = textOf(document.label);
  const notes = list(annotations).length;
  const marked = notes ? `, with its ${counted(notes, "annotation")}` : "";
  const undo = `${undoWithKeys()} puts it back.`;
  const sure = await isSure(
    `Remove this document from ${called}?`,
    `${label || "Document"}${marked}. The file stays in the library, and ${undo}`,
    "Remove",
  );
  if (!sure) return;
  const done = `Removed ${label || "the document"} from ${called}. ${undo}`;
  const said = { label: `Remove a document from ${called}`, done };
  await kit.editor.run("detach", sha256 ? { event: id, sha256 } : { event: id, path }, { ...seen, ...said });
}
