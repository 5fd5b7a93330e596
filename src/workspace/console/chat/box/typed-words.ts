import { keepText, keptText } from "../../../../base";
import type { Behind } from "../../front";
import type { ConsoleHost } from "../../types";
import { PREFIX } from "../kept/keeping";

const KEY = `${PREFIX}typed`;
const ON_ITS_WAY = `${PREFIX}typedSent`;
const tab = () => sessionStorage;

/**
 * The page is loaded again to sign in, to change places or to be updated. What stands in the message box then stands there
 * again afterwards; and so do words that were on their way to a job, unless they came.
 */
export function keepTypedWords({ chat }: Pick<ConsoleHost, "chat">, { parts, when }: Pick<Behind, "parts" | "when">) {
  const { input } = chat;
  input.value = keptText(KEY, tab) ?? "";
  const onItsWay = keptText(ON_ITS_WAY, tab);
  if (onItsWay) when(({ jobLine }) => jobLine.answerLeft(JSON.parse(onItsWay)));
  for (const key of [KEY, ON_ITS_WAY]) keepText(key, null, tab);
  addEventListener("pagehide", () => {
    const sent = parts()?.form.onItsWay;
    keepText(KEY, input.value.trim() ? input.value : null, tab);
    keepText(ON_ITS_WAY, sent ? JSON.stringify(sent) : null, tab);
  });
}
