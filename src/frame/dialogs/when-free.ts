import { pause } from "../../base";
import { isTextBox } from "../focus";
import { CorvaneRealms } from "../realms";

const LOOK_MS = 500;

/** Resolves once a dialog that nobody asked for interrupts nothing: no other stands open, and no box is being typed in. */
export async function whenFree(): Promise<void> {
  while (CorvaneRealms.docs().some((doc) => doc.querySelector(".dlg-back") || holdsWords(doc.activeElement)))
    await pause(LOOK_MS);
}

const holdsWords = (box: Element | null): boolean => isTextBox(box) && !!(box.value ?? box.textContent)?.trim();
