import { svg } from "../../base";

/** The tips of lots, guides and names. */
export interface Tips {
  /** After anything that they tell may have changed. */
  refresh(): void;
}

/** A tip is written as the pointer comes to its part: a chain has thousands, and they tell the owner on the date. */
export function createTips(drawing: SVGSVGElement, wordsOf: (part: SVGElement) => string): Tips {
  let under: SVGElement | null = null;
  const title = svg("title");

  function refresh(): void {
    if (!under?.isConnected) return;
    title.textContent = wordsOf(under);
    if (title.parentNode !== under) under.prepend(title);
  }

  drawing.addEventListener("pointerover", ({ target }) => {
    under = (target as Element).closest<SVGElement>("[data-tip]");
    if (under) refresh();
    else title.remove();
  });
  return { refresh };
}
