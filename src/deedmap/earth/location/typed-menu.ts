/** Whoever rests this long begins a new word, as in the browser's own menus. */
const WORD_MS = 1000;
/** A press that took the focus away has become a click by then: what it was on must not be built again under it. */
const CLICK_MS = 250;

/**
 * Calls `rebuild` once a word is typed in a menu: it changes at the first letter already, and a menu that is built again at
 * that takes each letter after it for a new word.
 */
export function onceTyped(menu: HTMLSelectElement, rebuild: () => void): void {
  let key = "";
  let typedAt = Number.NEGATIVE_INFINITY;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function wait(ms: number): void {
    clearTimeout(timer);
    timer = setTimeout(() => {
      timer = undefined;
      if (menu.isConnected) rebuild();
    }, ms);
  }

  menu.addEventListener("keydown", (event) => {
    key = event.key;
    if (key.length !== 1) return;
    typedAt = event.timeStamp;
    if (timer !== undefined) wait(WORD_MS);
  });
  menu.addEventListener("change", ({ timeStamp }) => wait(timeStamp - typedAt < WORD_MS ? WORD_MS : 0));
  menu.addEventListener("blur", () => {
    if (timer !== undefined) wait(key === "Tab" ? 0 : CLICK_MS);
  });
}
