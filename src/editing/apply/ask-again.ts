import { h, isRecord } from "../../base";
import type { Fields } from "../../chain/types";
import { isSure } from "../../frame";
import type { ChangeRow } from "../differences/changes-since";
import { diffPair } from "../differences/word-diff";

/** Shows what reads otherwise than the user saw it. True: make the change on it all the same. */
export function askAgain(changes: readonly ChangeRow[], byWhom: (words: string) => string): Promise<boolean> {
  const lead = byWhom(
    "Merro changed what this change acts on while you were working. Nothing has been saved. As it now reads:",
  );
  const rows = changes.map((row) => h("p", { class: "as-written", text: sentence(row) }));
  const body = h("div", { class: "ask" }, h("p", { text: lead }), ...rows);
  return isSure("Changed While You Were Working", body, "Apply to This");
}

function sentence({ what, was, now }: ChangeRow): string {
  const [before, after, hasDots] = diffPair(was, now);
  const dots = hasDots ? " (A dot · stands for a space or mark you can't see.)" : "";
  return `${what}: was "${before}", now "${after}".${dots}`;
}

/** The fields made anew once the user has read the changes: an exception is marked by the words it has now. */
export function takeNow<Given extends Fields>(fields: Given, changes: readonly ChangeRow[]): Given {
  const withWords = <Mark extends Fields>(mark: Mark): Mark => {
    const row = changes.find((change) => change.mark === mark);
    return row ? { ...mark, words: row.now } : mark;
  };
  const taken = withWords(fields);
  if (!Array.isArray(fields.also)) return taken;
  return { ...taken, also: fields.also.map((mark) => (isRecord(mark) ? withWords(mark) : mark)) };
}
