import { Dialogs } from "../../../frame";
import type { Choice } from "../../../frame/types";
import type { ApiError } from "../../../store";
import type { ApiJSON } from "../../../store/types";
import { asMessage, startRun } from "../chat/run";
import { chatId } from "../chat/server-log";
import type { Jobs } from "./parts";

type Answer = "carry on" | "new";

/**
 * One POST to a job route that may set the job going. Where carrying on takes more of the job's limit than one step, the server wants the owner's
 * leave first, and says what it gives.
 */
export const createJobPost =
  (apiJSON: ApiJSON): Jobs["jobPost"] =>
  async (path, json, allowNew = false, message = chatId()) => {
    const headers = asMessage(message);
    const post = (body: unknown) =>
      startRun(async () => (await apiJSON(path, { method: "POST", json: body, headers })) ?? {});
    try {
      return await post(json);
    } catch (error) {
      const { needsSteps, startNew, message } = error as ApiError;
      if (needsSteps === undefined) throw error;
      const answer = await ask(message, allowNew && startNew === true);
      if (answer === "new") return { startNew: true };
      return answer && post({ ...(json as object), steps: needsSteps });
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
