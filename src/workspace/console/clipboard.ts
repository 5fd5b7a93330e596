import { h } from "../../base";
import { CorvaneRealms } from "../../frame";

/** Puts a text on the clipboard, from the window that the user works in. False where the browser refuses; never rejects. */
export async function copyText(text: string): Promise<boolean> {
  const doc = CorvaneRealms.active();
  try {
    await doc.defaultView!.navigator.clipboard.writeText(text);
    return true;
  } catch {
    return copyFromPage(doc, text); // pages served over plain http have no clipboard of their own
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
