/** Two fingers enlarge the page itself wherever no window takes them, as on a dialog's list. */
export const isEnlarged = (): boolean => (visualViewport?.scale ?? 1) > 1.01;

/** From then on each window leaves them to the page: over most of it, nobody could make it small again. */
export function leaveFingersToEnlarged(): void {
  const tell = () => document.documentElement.classList.toggle("enlarged", isEnlarged());
  visualViewport?.addEventListener("resize", tell);
  tell(); // a reload keeps it enlarged
}
