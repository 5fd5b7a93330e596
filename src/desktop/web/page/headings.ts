import { attribute } from "./elements";
import { type Form, formOf } from "./forms";
import { signsIn } from "./private-words";
import type { Item } from "./reading-order";

export interface Headings {
  /** What is said of this form alone. */
  own: string;
  /** And of the page around it. */
  all: string;
}

const MOST_HEADING = 200;

/** Many an old page has no headings, only words in large letters above its boxes. */
function leading(items: readonly Item[], first: number): string {
  const words: string[] = [];
  for (let i = first - 1; items[i]?.is === "words" && words.length < 5; i--) words.push(items[i]!.words);
  return words.reverse().join(" ").slice(-MOST_HEADING);
}

/** What stands above a form, and how its page and its own names call it. */
export function headings(items: readonly Item[], { boxes, button, within }: Form): Headings {
  const first = boxes[0] ?? button ?? 0;
  const last = button ?? boxes.at(-1) ?? first;
  const own: string[] = [];
  for (let i = first; i <= last; i++) if (items[i]!.is === "heading") own.push(items[i]!.words);
  const above: string[] = [];
  let isOthers = false;
  for (let i = first - 1; i >= 0 && above.length < 2; i--) {
    const { is, words, at } = items[i]!;
    // The heading of a sign-in that stands between isn't this form's.
    if (is === "button" && signsIn(words)) isOthers = true;
    if (is !== "heading") continue;
    if (!above.length && !isOthers) own.push(words.slice(0, MOST_HEADING));
    above.push(words.slice(0, MOST_HEADING));
    if (at.localName === "h1") break;
  }
  const page = items[first]!.at.ownerDocument;
  const { title, location } = page;
  if (!own.length && !isOthers) own.push(title);
  own.push(leading(items, first));
  const isWhole = within && boxes.every((i) => formOf(items[i]!.at) === within);
  const named =
    within && isWhole ? ["id", "name", "action", "role", "aria-label"].map((name) => attribute(within, name)) : [];
  const region = items[first]!.at.closest("[role=search i], search") ? "search" : "";
  return { own: own.join(" "), all: [...own, ...above, title, location?.pathname ?? "", ...named, region].join(" ") };
}
