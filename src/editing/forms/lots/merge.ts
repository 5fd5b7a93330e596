import { isOwners } from "../../../chain";
import { lotCalled } from "../../differences/look";
import type { ChainForms } from "../../types";
import { instrumentFields, readForm } from "../instrument/fields";
import { hasWords } from "../instrument/interest";
import { asNew, outcomeOf, ownerBefore } from "../instrument/outcome";
import { filledIn } from "../instrument/read";
import type { InstrumentValues } from "../instrument/values";
import { type FormKit, missing, recorded } from "../kit";
import { field, grid } from "../pieces";

const LEAD =
  "Two lots combined into one, by a deed or a merger. The lot that carries on keeps its name; the other ends here.";

/** Whoever merges lots signs for their own. Somebody else's comes by a deed of theirs, or of who sold it over their head. */
function isOnlyOurs({ grantor, grantee }: InstrumentValues, ours: string, theirs: string): boolean {
  // An index may have John Roe as "Roe", and he the John Roe Trust.
  const isOne = isOwners(theirs, ours) || hasWords(theirs, ours) || hasWords(ours, theirs);
  const isParty = isOwners(grantor, theirs) || isOwners(grantee, theirs); // who sells their lot, or buys ours
  return !!ours && !!theirs && !isOne && !isParty && (!grantor || isOwners(grantor, ours));
}

const byDeed = (theirs: string, ours: string) =>
  `Record the deed that conveyed it first. If this is that deed, name ${theirs} as its grantor, and choose what it is under Instrument. If they are one, write "${ours}, formerly ${theirs}".`;

export function mergeLots(kit: FormKit, start: NonNullable<Parameters<ChainForms["merge"]>[0]>): void {
  const { doc } = kit.chain();
  const options = kit.lineOptions();
  const [first, second] = options;
  if (!first || !second) {
    kit.deps.toast("Merging needs two lots.", true);
    return;
  }
  kit.formDialog({
    title: "Merge lots",
    lead: LEAD,
    ok: "Merge",
    build(form) {
      const box = grid(form);
      const { date, into = first.value } = start;
      const { from = into === second.value ? first.value : second.value } = start;
      const lots = {
        into: field(box, { name: "into", label: "Carries on", options, value: into }),
        from: field(box, { name: "from", label: "Merged into it", options, value: from }),
      };
      const fields = instrumentFields(form, box, null, {
        doc,
        code: "MRG",
        date,
        dateWide: true,
        outcome: (deed) =>
          outcomeOf(kit.chain().graph, { ...asNew(doc, deed, lots.into.value), merges: [lots.from.value] }),
      });
      for (const lot of Object.values(lots)) lot.addEventListener("change", fields.showOutcome);
      return { ...lots, fields };
    },
    async submit({ into: { value: into }, from: merged, fields }, dialog) {
      const from = merged.value;
      if (into === from) return missing(dialog, "Pick two different lots.", merged);
      const values = readForm(fields, dialog);
      if (!values) return false;
      const { graph } = kit.chain();
      const theirs = ownerBefore(graph, from, values.date);
      const ours = ownerBefore(graph, into, values.date);
      // Bought in the year that alone is given here: the chain says that the merger came later.
      const isLater = graph?.lines.get(from)?.events.some(({ date }) => date.startsWith(`${values.date}-`));
      if (!isLater && isOnlyOurs(values, ours, theirs)) {
        const whose = `${theirs} owned ${lotCalled(doc, from)}, not ${ours}.`;
        return missing(dialog, `${whose} ${byDeed(theirs, ours)}`, fields.grantor);
      }
      const lots = `${lotCalled(doc, from)} into ${lotCalled(doc, into)}`;
      const said = { label: `Merge ${lots}`, done: `Merged ${lots}.` };
      return recorded(kit, await dialog.apply("merge", { ...filledIn(values), into, from }, said));
    },
  });
}
