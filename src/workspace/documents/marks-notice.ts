import { counted, h } from "../../base";
import { Dialogs } from "../../frame";
import type { Workspace } from "../types";
import type { ChainAnswer } from "./open-chain";

/** After an update of the firm's server a user's marks on exceptions may count no longer. Said once for each chain. */
export function watchMarks({
  settings,
  commands,
  loading,
}: Pick<Workspace, "settings" | "commands" | "loading">): void {
  loading.listeners.add((answer, same) => {
    if (same || !((answer.marks_unrecorded ?? 0) > 0)) return;
    const key = `marksNotice:${answer.marks_record ?? ""}:${answer.path}`;
    if (settings.get<unknown>(key, false) === true) return;
    settings.set(key, true); // however the notice is closed, it has been read
    notice(answer, () => commands.run("edit.exceptions"));
  });
}

function notice({ marks_unrecorded: count = 0 }: ChainAnswer, openExceptions: () => void): void {
  const dont = count === 1 ? "it doesn't" : "they don't";
  Dialogs.open({
    title: "Your Marks Need Making Again",
    body: h(
      "div",
      { class: "ask" },
      h("p", {
        text: `This project has ${counted(count, "mark")} credited to you that Corvane has no record of you making, so ${dont} count as yours. Marks you made before this update need making again.`,
      }),
      h("p", { text: "Exceptions shows them: mark each again where you meant it." }),
    ),
    actions: [
      { label: "Open Exceptions", run: () => void setTimeout(openExceptions) }, // once this dialog has closed
      { label: "Later", primary: true },
    ],
  });
}
