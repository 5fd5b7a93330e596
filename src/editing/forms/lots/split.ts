import { Chain } from "../../../chain";
import { lotId } from "../../new-names";
import type { ChainForms } from "../../types";
import { lotCalled } from "../called";
import { instrumentFields, readForm } from "../instrument/fields";
import { grantorOf } from "../instrument/grantor";
import { asNew, outcomeOf } from "../instrument/outcome";
import { filledIn } from "../instrument/read";
import { broughtBy, type FormKit, missing, recorded } from "../kit";
import { field, grid } from "../pieces";

const LEAD =
  "Record the deed that carved a new lot out of an existing one (an out-conveyance). The new lot starts with this deed; the old lot carries on.";

export function splitLot(kit: FormKit, start: NonNullable<Parameters<ChainForms["split"]>[0]>): void {
  const { doc, path } = kit.chain();
  const { lastSplit: last } = kit;
  const goesOn = last?.path === path && last.event === start.selected;
  const from = goesOn ? last.from : start.from;
  const lots = kit.lineOptions();
  if (!lots.length) {
    kit.deps.toast("Make the lot it splits from first (Edit › New lot).", true);
    return;
  }
  kit.formDialog({
    title: "Split a lot",
    lead: LEAD,
    ok: "Split",
    build(form) {
      const box = grid(form);
      const lot = field(box, { name: "from", label: "Split from", options: lots, value: from });
      const name = field(box, { name: "name", label: "New lot's name", required: true, placeholder: "e.g. C" });
      const grantor = grantorOf(lot, () => kit.chain().graph);
      const fields = instrumentFields(form, box, null, {
        doc,
        dateWide: true,
        outcome(deed) {
          const made = { id: lotId(doc, name.value.trim() || "new"), from: lot.value };
          return outcomeOf(kit.chain().graph, asNew(doc, deed, made.id), made);
        },
        ...grantor.start(start.date),
      });
      grantor.follow(fields);
      return { lot, name, fields };
    },
    async submit({ lot: { value: from }, name: box, fields }, dialog) {
      const name = box.value.trim();
      if (!name) return missing(dialog, "Name the new lot.", box);
      const values = readForm(fields, dialog);
      if (!values) return false;
      const id = lotId(kit.chain().doc, name);
      const split = { ...filledIn(values), from, new: id, name, after: from };
      const what = `Split ${Chain.lotTitle(name, true)} from ${lotCalled(doc, from)}`;
      const made = await kit.tryApply(dialog, "split", split, { label: what, done: `${what}.` });
      const event = made && broughtBy(made);
      if (event) kit.lastSplit = { path, event: event.id, from };
      return recorded(kit, made);
    },
  });
}
