const ends = new WeakMap<Element, ReturnType<typeof setTimeout>>();

/**
 * Lights elements for a moment, again from the start where they still glow. The clock ends it and not the animation: in
 * a hidden window none runs, and it would wait there to play once the window shows.
 */
export function flash(elements: readonly Element[], name: string, ms: number): void {
  for (const element of elements) {
    clearTimeout(ends.get(element));
    element.classList.remove(name);
  }
  // Without this question the browser sees no change and lets the first glow run on.
  elements[0]?.getBoundingClientRect();
  for (const element of elements) {
    element.classList.add(name);
    ends.set(
      element,
      setTimeout(() => element.classList.remove(name), ms),
    );
  }
}
