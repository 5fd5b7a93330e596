import { deedCalled, STATUS_WORDS, textOf } from "../../../chain";
import type { Status } from "../../../chain/types";
import { isSure } from "../../../frame";
import { eventIn } from "../../differences/look";
import type { MenuLook } from "../../types";
import type { FormKit } from "../kit";
import { undoWithKeys } from "../pieces";

export async function setStatus(kit: FormKit, id: string, status: Status, look?: MenuLook | null): Promise<void> {
  const seen = kit.seenIn(look);
  if (!seen) return;
  const event = eventIn(seen.saw, id);
  if (!event) {
    kit.deps.toast("Select an instrument first.", true);
    return;
  }
  const called = deedCalled(event);
  const done = `${called} marked ${STATUS_WORDS[status].toLowerCase()}.`;
  const label = `Mark ${called} ${status}`;
  const marked = `${seen.path} ${id}`;
  if (kit.marking.get(marked) === status) return; // pressed again, since nothing shows before it is saved
  kit.marking.set(marked, status);
  // Deeds are ticked one after another, faster than a slow line saves them.
  await kit.editor.run("amend", { event: id, status }, { ...seen, label, done, waits: true });
  kit.marking.delete(marked);
}

export async function removeInstrument(kit: FormKit, id: string, look?: MenuLook | null): Promise<void> {
  const seen = kit.seenIn(look);
  const event = seen && eventIn(seen.saw, id);
  if (!event) return;
  const called = deedCalled(event);
  const parties = `${textOf(event.grantor) || "?"} to ${textOf(event.grantee) || "?"}`;
  const sure = await isSure(
    `Delete ${called}?`,
    `${parties}. Its documents stay in the library, and ${undoWithKeys()} brings it back.`,
    "Delete",
  );
  if (!sure) return;
  const said = { label: `Delete ${called}`, done: `Deleted ${called}.` };
  await kit.editor.run("remove", { event: id }, { ...seen, ...said });
}
