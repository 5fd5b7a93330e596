import { Chain } from "../../../chain";
import type { ChainGraph, LineNode } from "../../../chain/types";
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
      const { doc: now, graph } = kit.chain();
      const lots = (graph ?? Chain.build(now)).lines;
      const parent = lots.get(from);
      const key = Chain.dateKey(values.date);
      const farm = lotCalled(now, from);
      const oldest = parent?.events[0];
      if (parent && (!oldest || oldest.key > key)) {
        return missing(dialog, `Record an older deed of ${farm} first, one from before ${values.date}.`, fields.date);
      }
      const known = parent && waitingLot(lots, name, parent, key);
      const id = known?.id ?? lotId(now, name);
      const split = { ...filledIn(values), from, new: id, name, after: from, rooted: !!known };
      const label = `Split ${Chain.lotTitle(name, true)} from ${farm}`;
      const done = known ? `${Chain.lotTitle(known.name)} was there already: it comes from ${farm} now.` : `${label}.`;
      const made = await kit.tryApply(dialog, "split", split, { label, done });
      const event = made && broughtBy(made);
      if (event) kit.lastSplit = { path, event: event.id, from };
      return recorded(kit, made);
    },
  });
}

/**
 * The lot of that name that came from nowhere so far: this deed says where from. One with a deed as old, or whose origin is told,
 * is another lot, and so is the land that the parent itself came from.
 */
function waitingLot(lots: ChainGraph["lines"], name: string, parent: LineNode, key: number): LineNode | undefined {
  const above = new Set<LineNode>(); // a chain with errors may go round in a circle
  for (let lot: LineNode | undefined = parent; lot && !above.has(lot); lot = lots.get(lot.from ?? "")) above.add(lot);
  const called = (lot: string) => Chain.lotTitle(lot).toLowerCase();
  const isLater = ({ start, end, events }: LineNode) =>
    events[0]?.src.kind !== "origin" && ((start ?? end)?.key ?? Number.POSITIVE_INFINITY) > key;
  const roots = [...lots.values()].filter((lot) => !lot.from && !above.has(lot));
  const found = roots.filter((lot) => called(lot.name) === called(name) && isLater(lot));
  return found.length === 1 ? found[0] : undefined;
}
