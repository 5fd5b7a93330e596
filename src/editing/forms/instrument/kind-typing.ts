import { OTHER } from "./kinds";

/** Whoever rests this long begins a new word, as in the browser's own menus. */
const REST_MS = 1000;

/**
 * Letters typed in the Instrument menu choose the kind that begins with all of them. A browser goes by the first letter
 * alone where no kind does, and "survey" would record a sheriff's deed: such words go into the box for other kinds.
 */
export function chooseByTyping(type: HTMLSelectElement, other: HTMLInputElement): void {
  let typed = "";
  let last = 0;

  type.addEventListener("keydown", (event) => {
    if (event.ctrlKey || event.metaKey || event.altKey || event.isComposing) return;
    if (event.timeStamp - last > REST_MS) typed = "";
    if (event.key.length !== 1) {
      if (event.key === "Backspace") typed = typed.slice(0, -1);
      else if (event.key !== "Shift") typed = ""; // another kind was chosen by the arrows, or by Home and End
      return;
    }
    if (!typed && !/[\p{L}\p{N}]/u.test(event.key)) return; // a blank opens the menu
    event.preventDefault();
    last = event.timeStamp;
    if (typed !== event.key) typed += event.key; // no kind begins with a letter twice
    const row = rowFor(typed.toLowerCase(), type);
    choose(row?.value ?? OTHER);
    if (row) return;
    other.value = typed;
    other.dispatchEvent(new Event("input", { bubbles: true }));
    other.focus(); // the rest of the word follows there
    other.setSelectionRange(typed.length, typed.length);
    typed = "";
  });

  function choose(value: string): void {
    if (type.value === value) return;
    type.value = value;
    for (const kind of ["input", "change"]) type.dispatchEvent(new Event(kind, { bubbles: true }));
  }
}

/** The row of that very name or code, else the one that begins so. The kind that is chosen already goes before others. */
function rowFor(word: string, { selectedOptions, options }: HTMLSelectElement): HTMLOptionElement | undefined {
  const rows = [...selectedOptions, ...options].map((row) => ({
    row,
    label: row.label.toLowerCase(),
    code: row.value.toLowerCase(),
  }));
  const found =
    (word.length > 1 && rows.find(({ label, code }) => code === word || label.split(/,| \(/, 1)[0] === word)) ||
    rows.find(({ label }) => label.startsWith(word)) ||
    rows.find(({ code }) => code.startsWith(word));
  return found?.row;
}
