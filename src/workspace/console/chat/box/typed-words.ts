import { keepText, keptText } from "../../../../base";
import type { Behind } from "../../front";
import type { ConsoleHost } from "../../types";

const KEY = "corvane.next.typed";
const FILES = "corvane.next.typedFiles";
const READ_LONG_MS = 8000;
const tab = () => sessionStorage;

/**
 * The page is loaded again to sign in, to change places or to be updated. What stands in the message box then stands there
 * again afterwards. A browser gives no page its files back: that is said.
 */
export function keepTypedWords(
  { chat, toast }: Pick<ConsoleHost, "chat" | "toast">,
  { parts }: Pick<Behind, "parts">,
): void {
  const { input } = chat;
  input.value = keptText(KEY, tab) ?? "";
  const files = keptText(FILES, tab);
  if (files) toast(`Corvane was loaded again. Attach ${files} again before you send your message.`, true, READ_LONG_MS);
  for (const key of [KEY, FILES]) keepText(key, null, tab);
  addEventListener("pagehide", () => {
    const names = parts()?.form.pending.map(({ name }) => name) ?? [];
    keepText(KEY, input.value.trim() ? input.value : null, tab);
    keepText(FILES, names.join(", ") || null, tab);
  });
}
