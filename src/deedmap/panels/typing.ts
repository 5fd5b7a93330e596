import { isTextBox } from "../../frame";

/** The focus goes to the control that stands for one drawn before. In a box, typing goes on at the same place. */
export function goOnIn(control: HTMLElement, before: HTMLElement): void {
  control.focus({ preventScroll: true });
  if (isTextBox(control) && isTextBox(before)) control.setSelectionRange(before.selectionStart, before.selectionEnd);
}

/** What is typed and not yet set stays in a box that is drawn again for the same value. */
export function keepTyped(box: HTMLInputElement | HTMLTextAreaElement, before: typeof box): void {
  if (box.defaultValue === before.defaultValue) box.value = before.value;
}
