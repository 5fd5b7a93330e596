import { CorvaneKeys } from "../../../../frame";
import type { Behind } from "../../front";
import type { ConsoleHost } from "../../types";

/**
 * The message box stands before the console's code is here. A message sent meanwhile waits in the box, and goes after
 * whatever else the page has asked of the console until then.
 */
export function keepEarlySend({ chat }: Pick<ConsoleHost, "chat">, { when }: Pick<Behind, "when">): void {
  const { form, input } = chat;
  const early = new AbortController();
  let isSent = false;
  function send(event: Event): void {
    event.preventDefault();
    // A reply that was interrupted may come again by then, and the button would stop it.
    if (!isSent) when(({ asking }) => asking.sendMode() !== "stop" && form.requestSubmit());
    isSent = true;
  }
  form.addEventListener("submit", send, early);
  const sendKey = (event: KeyboardEvent) => {
    if (!event.isComposing && CorvaneKeys.is(event, "chat.send")) send(event);
  };
  input.addEventListener("keydown", sendKey, early);
  when(() => early.abort());
}
