import { h } from "../../base";
import type { Core } from "./core";
import type { Inputs } from "./inputs";
import type { Drawn } from "./view";

const NARROWEST = 120;

/** A list that stands open on the page: no picture shows the page's own, so the window draws it, and the pick goes back. */
export function createDropDown(core: Core, inputs: Inputs, isOnScreen: () => boolean) {
  const { select: el, page } = core.ui;
  let shown: unknown = null;

  function pick(index: number): void {
    el.hidden = true;
    inputs.send({ kind: "choose", index });
    page.focus({ preventScroll: true });
  }

  const options = () => [...el.querySelectorAll<HTMLButtonElement>("button")];

  el.addEventListener("click", (event) => {
    const button = (event.target as Element).closest("button");
    if (button) pick(options().indexOf(button));
  });
  el.addEventListener("keydown", (event) => {
    if (event.key === "Escape") {
      event.preventDefault();
      event.stopPropagation();
      pick(-1);
    }
    const by = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!by) return;
    event.preventDefault();
    const open = options().filter(({ disabled }) => !disabled);
    const at = open.indexOf(el.ownerDocument.activeElement as HTMLButtonElement);
    open[Math.max(0, Math.min(at + by, open.length - 1))]?.focus();
  });

  return (at: Drawn | null): void => {
    const browser = core.front();
    const list = browser?.yours && !isOnScreen() ? browser.select : null;
    if (!list || !at) {
      el.hidden = true;
      shown = null;
      return;
    }
    const key = `${browser!.id} ${list.at}`;
    const isNew = key !== shown;
    if (isNew) {
      shown = key;
      fill(el, list);
      el.hidden = false;
    }
    el.style.minWidth = `${Math.max(NARROWEST, Math.round(list.w * at.k))}px`;
    // A list that would run out of the page's area stands as much higher.
    const top = Math.min(at.y + list.y * at.k, page.clientHeight - el.offsetHeight);
    el.style.left = `${Math.round(at.x + list.x * at.k)}px`;
    el.style.top = `${Math.max(0, Math.round(top))}px`;
    if (!isNew) return;
    const chosen = options()[list.selected];
    (chosen && !chosen.disabled ? chosen : options().find(({ disabled }) => !disabled))?.focus();
  };
}

function fill(el: HTMLElement, { options = [], selected }: { options?: Option[]; selected: number }): void {
  let group = "";
  const rows: HTMLElement[] = [];
  for (const [index, option] of options.entries()) {
    if (option.group && option.group !== group) rows.push(h("b", { role: "presentation", text: option.group }));
    group = option.group ?? "";
    const marks = { role: "option", "aria-selected": String(index === selected), disabled: !!option.disabled };
    rows.push(h("button", { type: "button", ...marks, text: option.text || "\u00a0" }));
  }
  el.replaceChildren(...rows);
}

interface Option {
  text?: string;
  group?: string;
  disabled?: boolean;
}
