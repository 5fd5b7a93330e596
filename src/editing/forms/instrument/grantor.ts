import type { ChainGraph } from "../../../chain/types";
import type { Control } from "../pieces";
import type { InstrumentFields, InstrumentStart } from "./fields";
import { ownerBefore } from "./outcome";

/** Fills in the grantor: whoever held the chosen lot, until the user types somebody else. */
export function grantorOf(lot: Control, graph: () => ChainGraph | null) {
  const owner = (date: string) => ownerBefore(graph(), lot.value, date);
  return {
    start: (date = ""): Pick<InstrumentStart, "date" | "grantor" | "onDate"> => ({
      date,
      grantor: owner(date),
      onDate({ grantor, dateNow }) {
        if (!grantor.value.trim()) grantor.value = owner(dateNow());
      },
    }),
    /** Goes with the lot. */
    follow({ grantor, dateNow, showOutcome }: InstrumentFields): void {
      let isTyped = false;
      grantor.addEventListener("input", () => {
        isTyped = true;
      });
      const choose = () => {
        if (!isTyped && grantor.matches(":focus")) (grantor as HTMLInputElement).select();
      };
      // What was filled in gives way to what is typed, also to a tool that types in the same moment. A press puts its
      // caret there only after the focus has come, and whoever went on by then must not be taken back: selecting a
      // box's text gives it the focus too.
      grantor.addEventListener("focus", () => {
        choose();
        setTimeout(choose);
      });
      lot.addEventListener("change", () => {
        if (!isTyped) grantor.value = owner(dateNow());
        showOutcome();
      });
    },
  };
}
