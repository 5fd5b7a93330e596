import { CorvaneRealms } from "../../frame";

const FIRST_MS = 50;
const REST_MS = 900;
/** Less than this is no search. */
const LEAST_TURN = 50;

/** Where a swing stands, in parts of its turn past the new heading: it overshoots, and settles. */
const SETTLING = [
  [0.45, 0.2],
  [0.68, -0.08],
  [0.84, 0.03],
  [1, 0],
] as const;

/** Has the needle look about until its picture leaves the page. */
export function swing(needle: SVGGElement): void {
  let heading = Math.random() * 360;
  needle.style.transform = turned(heading);
  if (!isStill(needle)) setTimeout(look, FIRST_MS);

  function look(): void {
    if (!needle.isConnected) return;
    if (!needle.checkVisibility() || isStill(needle)) {
      setTimeout(look, REST_MS);
      return;
    }
    const turn = newTurn();
    const from = heading;
    heading += turn;
    const duration = 1300 + Math.random() * 700;
    const way = SETTLING.map(([offset, past]) => ({ offset, transform: turned(heading + past * turn) }));
    needle.animate([{ offset: 0, transform: turned(from) }, ...way], { duration, easing: "ease-in-out" });
    needle.style.transform = turned(heading); // where it stays
    setTimeout(look, duration + REST_MS + Math.random() * 1800);
  }
}

function newTurn(): number {
  let turn = 0;
  while (Math.abs(turn) < LEAST_TURN) turn = Math.random() * 360 - 180;
  return turn;
}

const turned = (degrees: number): string => `rotate(${degrees.toFixed(1)}deg)`;

/** The user asks for less motion. */
export const isStill = (element: Element): boolean =>
  CorvaneRealms.win(element).matchMedia("(prefers-reduced-motion: reduce)").matches;
