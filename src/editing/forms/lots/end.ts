import { Chain, textOf } from "../../../chain";
import type { ChainDoc, OperationFields } from "../../../chain/types";
import { lotIn, lotName } from "../../differences/look";
import { badDate } from "../instrument/read";
import { type FormKit, missing } from "../kit";
import { field, grid } from "../pieces";
import { typedDate } from "../typed-date";

const LEAD =
  "A lot that stopped existing without merging into another: taken for a road, absorbed into a public way, lost to the sea. Leave the date empty to undo an end.";

export function endLot(kit: FormKit, id: string): void {
  const lot = lotIn(kit.chain().doc, id);
  if (!lot) return;
  const { ended } = lot;
  const called = Chain.lotTitle(lotName(lot), true);
  kit.formDialog({
    title: `End ${called}`,
    lead: LEAD,
    build(form) {
      const box = grid(form);
      const [date, reason] = [textOf(ended?.date), textOf(ended?.reason)];
      return {
        day: field(box, { name: "date", label: "Ended on", value: date, placeholder: "YYYY-MM-DD" }),
        why: field(box, { name: "reason", label: "Why", value: reason, placeholder: "e.g. Taken for Route 3" }),
      };
    },
    async submit({ day, why }, dialog) {
      const date = typedDate(day.value);
      if (date && !Chain.parseDate(date)) return missing(dialog, badDate(), day);
      if (!date && !ended) return missing(dialog, "Give the date it ended.", day);
      const reason = why.value.trim();
      const isNewDate = date !== textOf(ended?.date).trim();
      const isNewReason = reason !== textOf(ended?.reason).trim();
      if (!isNewDate && !isNewReason) return true;
      /** Only what the user changed, unless the end was taken back meanwhile. */
      const fieldsOn = (doc: ChainDoc) => {
        const isOpen = !lotIn(doc, id)?.ended;
        const fields: OperationFields["lineEnd"] = { id };
        if (isNewDate || isOpen) fields.date = date || null;
        if (isNewReason || isOpen) fields.reason = reason;
        return fields;
      };
      const said = date
        ? { label: `End ${called}`, done: `Ended ${called} on ${date}.` }
        : { label: `Take back the end of ${called}`, done: `Took back the end of ${called}.` };
      return !!(await dialog.apply("lineEnd", { id }, { ...said, fieldsOn }));
    },
  });
}
