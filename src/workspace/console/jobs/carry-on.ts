import { Dialogs } from "../../../frame";
import type { Choice } from "../../../frame/types";
import type { ApiError } from "../../../store";
import type { Later } from "../context";
import type { Jobs } from "./parts";

type Answer = "carry on" | "new";

/**
 * One POST to a job route that may set the job going. Where carrying on takes more of the job's limit than one step, the
 * server wants the owner's leave first, and says what it gives.
 */
export const createJobPost =
  (later: Later<"errands">): Jobs["jobPost"] =>
  async (path, json, { allowNew = false, message = later().errands.messageAlone(path, json), signal } = {}) => {
    const { errands } = later();
    try {
      return await errands.post(path, json, { message, signal });
    } catch (error) {
      const { needsSteps, startNew, message: words } = error as ApiError;
      if (needsSteps === undefined) throw error;
      const answer = await ask(words, allowNew && startNew === true);
      if (answer === "new") return { startNew: true };
      return answer && errands.post(path, { ...(json as object), steps: needsSteps }, { message, signal });
    }
  };

function ask(words: string, offersNew: boolean): Promise<Answer | null> {
  const choices: (Choice<Answer | null> | false)[] = [
    { label: "Cancel", value: null },
    offersNew && { label: "Start a New Job", value: "new" },
    { label: "Carry On", value: "carry on", primary: true },
  ];
  return Dialogs.choose({
    title: "Carry On?",
    body: words,
    choices: choices.filter((one) => !!one),
    comesByItself: true,
  });
}
