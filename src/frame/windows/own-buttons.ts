import { h } from "../../base";
import { type IconName, icon } from "../icons";
import { type Desk, isPopped, type ManagedWindow } from "./desk";

export function showOwnButton(desk: Desk, { id, title, ownButton }: ManagedWindow): void {
  if (!ownButton) return;
  if (isPopped(desk, id)) dress(ownButton, "popIn", `Put the ${title} window back in the main Corvane window`);
  else dress(ownButton, "popOut", `Open the ${title} window in a window of its own (to move it to another monitor)`);
}

export function showMaximised({ maximiseButton }: ManagedWindow, isMaximised: boolean): void {
  if (!maximiseButton) return;
  if (isMaximised) dress(maximiseButton, "restore", "Restore");
  else dress(maximiseButton, "maximize", "Maximize");
}

export function button({ btnClass = "icon-btn" }: ManagedWindow, name: string, press: () => void): HTMLElement {
  return h("button", { type: "button", class: `${btnClass} ${name}`, onclick: press });
}

export function dress(element: HTMLElement, picture: IconName, label: string, tooltip = label): void {
  if (element.dataset.picture !== picture) {
    element.dataset.picture = picture;
    element.replaceChildren(icon(picture));
  }
  element.title = tooltip;
  element.setAttribute("aria-label", label);
}
