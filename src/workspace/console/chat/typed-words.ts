import { keepText, keptText } from "../../../base";
import type { Behind } from "../front";
import type { ConsoleHost } from "../types";
import { PREFIX } from "./keeping";

const KEY = `${PREFIX}typed`;
const tab = () => sessionStorage;

/**
 * The page is loaded again to sign in, to change places or to be updated. What stands in the message box then, or is
 * still on its way to a job, stands there again afterwards.
 */
export function keepTypedWords({ chat }: Pick<ConsoleHost, "chat">, { parts }: Pick<Behind, "parts">) {
  const { input } = chat;
  input.value = keptText(KEY, tab) ?? "";
  keepText(KEY, null, tab);
  addEventListener("pagehide", () => {
    const words = [parts()?.form.onItsWay, input.value].filter((text) => text?.trim()).join("\n");
    keepText(KEY, words || null, tab);
  });
}
