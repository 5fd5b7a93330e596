import { h } from "../base";
import { CorvaneRealms } from "./realms";

/**
 * Puts a text on the clipboard, from the window that the user works in. False where the browser refuses; never rejects.
 * The browser lets a page write there for a few seconds after a press. A text that takes longer is promised at the press.
 */
export async function copyText(text: string | Promise<string>): Promise<boolean> {
  const doc = CorvaneRealms.active();
  try {
    const { clipboard } = doc.defaultView!.navigator;
    if (typeof text === "string") await clipboard.writeText(text);
    else
      await clipboard.write([
        new ClipboardItem({ "text/plain": text.then((whole) => new Blob([whole], { type: "text/plain" })) }),
      ]);
    return true;
  } catch {
    // Pages served over plain http have no clipboard of their own.
    return text instanceof Promise
      ? text.then((whole) => copyFromPage(doc, whole)).catch(() => false)
      : copyFromPage(doc, text);
  }
}

function copyFromPage(doc: Document, text: string): boolean {
  const focused = doc.activeElement as HTMLElement | null;
  const area = h("textarea", { readonly: true, style: "position: fixed; top: 0; opacity: 0" });
  area.value = text;
  doc.body.append(area);
  try {
    area.select();
    return doc.execCommand("copy");
  } catch {
    return false;
  } finally {
    area.remove();
    focused?.focus({ preventScroll: true });
  }
}
