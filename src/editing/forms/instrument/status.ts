import { STATUS_WORDS, textOf } from "../../../chain";
import type { Status } from "../../../chain/types";
import { eventIn } from "../../differences/look";
import type { MenuLook } from "../../types";
import type { FormKit } from "../kit";
import { confirmed, undoWithKeys } from "../pieces";

export async function setStatus(kit: FormKit, id: string, status: Status, look?: MenuLook | null): Promise<void> {
  const seen = kit.seenIn(look);
  if (!seen) return;
  if (!eventIn(seen.saw, id)) {
    kit.deps.toast("Select an instrument first.", true);
    return;
  }
  const done = `${id} marked ${STATUS_WORDS[status].toLowerCase()}.`;
  await kit.editor.run("amend", { event: id, status }, { ...seen, label: `Mark ${id} ${status}`, done });
}

export async function removeInstrument(kit: FormKit, id: string, look?: MenuLook | null): Promise<void> {
  const seen = kit.seenIn(look);
  const event = seen && eventIn(seen.saw, id);
  if (!event) return;
  const { date, grantor, grantee } = event;
  const parties = `${textOf(grantor) || "?"} to ${textOf(grantee) || "?"}`;
  const sure = await confirmed(
    `Delete instrument ${id}?`,
    `${textOf(date)} · ${parties}. Its documents stay in the library, and ${undoWithKeys()} brings it back.`,
    "Delete",
  );
  if (sure) await kit.editor.run("remove", { event: id }, { ...seen, label: `Delete ${id}` });
}
