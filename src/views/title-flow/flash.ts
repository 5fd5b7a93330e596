/** Lights an element for a moment; again from the start when it still glows. */
export function flash(element: HTMLElement): void {
  element.classList.remove("tf-flash");
  void element.offsetWidth; // without it the browser sees no change and lets the first glow run on
  element.classList.add("tf-flash");
  element.addEventListener("animationend", () => element.classList.remove("tf-flash"), { once: true });
}
