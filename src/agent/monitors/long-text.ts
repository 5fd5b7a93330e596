import { h } from "../../base";

const CUT = 1200;

/** A text as it was written. A long one shows its beginning until the rest is asked for. */
export function longText(text: string): HTMLElement {
  const words = h("pre", { text });
  const box = h("div", { class: "long-text" }, words);
  if (text.length <= CUT) return box;

  let isCut = true;
  const more = h("button", { type: "button", class: "btn small" });
  const show = () => {
    words.textContent = isCut ? `${text.slice(0, CUT)} …` : text;
    more.textContent = isCut ? `Show All (${text.length.toLocaleString()} characters)` : "Show Less";
  };
  more.addEventListener("click", () => {
    isCut = !isCut;
    show();
  });
  show();
  box.append(more);
  return box;
}
