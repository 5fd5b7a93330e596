import { doneAt } from "../done-at";
import { isTextBox } from "../focus";

const UNREAD_MS = 500;

/**
 * A question is never answered by a key that was down before it came. One that comes by itself also takes no press within
 * its first half second, and none while somebody goes on typing: it was meant for what stood there before. Call this as
 * the question shows.
 */
export function ignoreEarlyKeys(question: HTMLElement, comesByItself: boolean, signal?: AbortSignal): void {
  let readFrom = performance.now() + (comesByItself ? UNREAD_MS : 0);
  let isSeen = false;
  const hear = (event: KeyboardEvent): void => {
    const isTyped = isTextBox(event.target as Element); // a blank there is one between two words
    const presses = event.key === "Enter" || (event.key === " " && !isTyped);
    if (presses || isTyped) isSeen ||= !event.repeat && doneAt(event) >= readFrom;
    if (isSeen) return;
    if (presses) {
      event.preventDefault();
      event.stopPropagation();
    } else if (comesByItself && event.key.length === 1) readFrom = doneAt(event) + UNREAD_MS;
  };
  question.addEventListener("keydown", hear, { capture: true, signal });
}
