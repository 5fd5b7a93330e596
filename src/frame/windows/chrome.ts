import { h, svg } from "../../base";
import { asToolbar } from "../toolbar";
import { close } from "./close";
import { CORNERS, type Desk, isPopped, type ManagedWindow } from "./desk";
import { button, dress, showMaximised } from "./own-buttons";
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
  // Tab stops here once: without the role a screen reader tells of one button, and not that the arrow keys reach others.
  head.role = "toolbar";
  head.ariaLabel = title;
  asToolbar(head);

  for (const corner of CORNERS) {
    const picture = svg("svg", { class: `wm-corner-mark ${corner}`, viewBox: "0 0 10 10", "aria-hidden": "true" });
    picture.append(svg("path", { d: "M1 9 9 1M5 9l4-4" }));
    window.cornerPictures.set(corner, picture);
    el.append(picture);
  }
}
