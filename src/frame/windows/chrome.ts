import { h, svg } from "../../base";
import { type IconName, icon } from "../icons";
import { asToolbar } from "../toolbar";
import { CORNERS, type Desk, isPopped, type ManagedWindow } from "./desk";
import { close } from "./docking";
import { popBack, popOut } from "./popout";

/** What the manager adds to a window and its header. */
export function addChrome(desk: Desk, window: ManagedWindow): void {
  const { id, el, head, title, canPop } = window;
  const { isMac, bridge } = desk;
  el.dataset.window = id;
  head.classList.add("wm-head");

  const outside = canPop ? ", or out past the edge of Corvane to open it in a window of its own" : "";
  const grip = `Drag to move the ${title} window: drop it on a docking guide to dock it there${outside}`;
  head.prepend(h("span", { class: "wm-grip", title: grip }));

  if (canPop) {
    const press = () => (isPopped(desk, id) ? popBack(desk, id) : popOut(desk, id));
    window.ownButton = button(window, "wm-own", press);
    head.append(window.ownButton);
  }
  if (canPop && !isMac) {
    // A refusal leaves the window as it is, which the user sees.
    const ask = (action: "minimize" | "maximize") => () =>
      void Promise.resolve(bridge?.popoutControl?.(id, action)).catch(() => {});
    const minimise = button(window, "wm-os", ask("minimize"));
    dress(minimise, "minimize", "Minimize");
    window.maximiseButton = button(window, "wm-os", ask("maximize"));
    showMaximised(window, false);
    head.append(minimise, window.maximiseButton);
  }
  const closeButton = button(window, "wm-close", () => close(desk, id));
  dress(
    closeButton,
    "close",
    `Close the ${title} window`,
    `Close the ${title} window (reopen it from the Window menu)`,
  );
  head.append(closeButton);
  asToolbar(head);

  for (const corner of CORNERS) {
    const picture = svg("svg", { class: `wm-corner-mark ${corner}`, viewBox: "0 0 10 10", "aria-hidden": "true" });
    picture.append(svg("path", { d: "M1 9 9 1M5 9l4-4" }));
    window.cornerPictures.set(corner, picture);
    el.append(picture);
  }
}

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

function button({ btnClass = "icon-btn" }: ManagedWindow, name: string, press: () => void): HTMLElement {
  return h("button", { type: "button", class: `${btnClass} ${name}`, onclick: press });
}

function dress(element: HTMLElement, picture: IconName, label: string, tooltip = label): void {
  if (element.dataset.picture !== picture) {
    element.dataset.picture = picture;
    element.replaceChildren(icon(picture));
  }
  element.title = tooltip;
  element.setAttribute("aria-label", label);
}
