import { isRecord } from "../../../base";
import { eventIn } from "../../differences/look";
import type { FormKit } from "../kit";
import { field, grid, undoWithKeys } from "../pieces";
import { instrumentFields, readForm } from "./fields";
import { ownerBefore, ownersBeforeEvent } from "./owner-before";
import { changesTo } from "./read";

const CHOOSE = "Select an instrument first: click its dot in the Chain of Title or its row in Title Flow.";

export function editInstrument(kit: FormKit, id: string): void {
  const { doc } = kit.chain();
  const event = eventIn(doc, id);
  if (!event) {
    kit.deps.toast(CHOOSE, true);
    return;
  }
  kit.formDialog({
    title: `Edit instrument ${id}`,
    lead: `Change what this instrument says. ${undoWithKeys()} puts it back.`,
    build(form) {
      const box = grid(form);
      const lot = field(box, { name: "line", label: "Lot", options: kit.lineOptions(), value: event.line });
      const fields = instrumentFields(form, box, event, {
        doc,
        vestedBefore(date) {
          const { graph } = kit.chain();
          return lot.value === event.line ? ownersBeforeEvent(graph, id) : [ownerBefore(graph, lot.value, date)];
        },
      });
      lot.addEventListener("change", fields.syncWhy);
      return { lot, fields };
    },
    async submit({ lot, fields }, dialog) {
      const values = readForm(fields, dialog, true);
      if (!values) return false;
      // Only what the user changed: Merro may have changed the rest while the form stood open.
      const changes = changesTo(fields.orig.values, values);
      if (changes.interest && isRecord(event.interest)) {
        changes.interest = { ...event.interest, holder: changes.interest }; // their share stays
      }
      if (lot.value !== event.line) changes.line = lot.value;
      if (!Object.keys(changes).length) return true;
      const said = { label: `Edit ${id}`, done: `Saved ${id}.` };
      return !!(await kit.tryApply(dialog, "amend", { event: id, ...changes }, said));
    },
  });
}
