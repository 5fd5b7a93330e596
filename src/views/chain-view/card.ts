import { h } from "../../base";
import type { CardLine } from "./words";

/** An instrument's card, over the drawing beside its dot. */
export interface Card {
  el: HTMLElement;
  /** `x` and `y` are the dot's centre in the stage. */
  show(lines: readonly CardLine[], x: number, y: number): void;
  hide(): void;
}

export function createCard(): Card {
  const el = h("div", { class: "ct-card", hidden: true });
  return {
    el,
    show(lines, x, y) {
      el.replaceChildren(...lines.map(({ look, text }) => h("p", { class: look, text })));
      el.hidden = false;
      const stage = el.parentElement!;
      const { left, top } = besideDot(x, y, el.offsetWidth, el.offsetHeight, stage.clientWidth, stage.clientHeight);
      el.style.translate = `${left}px ${top}px`;
    },
    hide() {
      el.hidden = true;
    },
  };
}

/** Above the dot, else below it; where neither has the room, as low as the whole card can be read. */
function besideDot(x: number, y: number, width: number, height: number, stageWidth: number, stageHeight: number) {
  const left = Math.max(4, Math.min(x - width / 2, stageWidth - width - 4));
  const above = y - height - 12;
  if (above >= 0) return { left, top: above };
  return { left, top: Math.max(0, Math.min(y + 12, stageHeight - height - 4)) };
}
