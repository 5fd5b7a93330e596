import { CorvaneRealms } from "../../frame";
import { isStill } from "./compass";
import type { Outlines } from "./outlines";

const TURN_MS = 6000;
const FRAMES_PER_SECOND = 30;
const FRAMES = (TURN_MS / 1000) * FRAMES_PER_SECOND;

/** The globes on screen. One loop turns them all, and ends when none is left. */
const globes = new Set<SVGSVGElement>();
/** Which frame each shows. */
const shows = new WeakMap<SVGSVGElement, number>();
let outlines: Outlines | null = null;
let isLoading = false;
let shown = -1;
/** The page whose next frame turns them: the chat may stand in a window of its own. */
let page: (Window & typeof globalThis) | null = null;
let frame = 0;
let rest: ReturnType<typeof setTimeout> | undefined;

/** From now on the globe turns, for as long as it can be seen. */
export function turn(globe: SVGSVGElement): void {
  globes.add(globe);
  if (!outlines && !isLoading) void load();
  askForFrame();
}

async function load(): Promise<void> {
  isLoading = true;
  try {
    outlines = (await import("./outlines")).createOutlines(FRAMES);
    askForFrame();
  } catch {
    isLoading = false; // the next globe tries again; this one is an ocean
  }
}

/** It may have been out of sight for a while, or have moved to another window. */
export function turnAgain(globe: SVGSVGElement): void {
  if (globes.has(globe)) askForFrame();
  else if (globe.checkVisibility()) turn(globe);
}

function askForFrame(): void {
  if (rest !== undefined || !outlines) return;
  const pages = [...globes].map((globe) => CorvaneRealms.win(globe));
  const next = pages.find((page) => !page.document.hidden) ?? pages[0];
  if (!next || next === page) return;
  page?.cancelAnimationFrame(frame);
  page = next;
  frame = next.requestAnimationFrame(draw);
}

function draw(now: number): void {
  page = null;
  for (const globe of globes) if (!globe.checkVisibility()) globes.delete(globe);
  const [first] = globes;
  if (!first || !outlines) {
    shown = -1;
    return;
  }
  const still = isStill(first);
  shown = still ? 0 : Math.floor(((now % TURN_MS) / TURN_MS) * FRAMES);
  for (const globe of globes) if (shows.get(globe) !== shown) put(globe, shown, outlines);
  if (still) return;
  // A frame comes when it is due, not each time that the screen is drawn.
  rest = setTimeout(
    () => {
      rest = undefined;
      askForFrame();
    },
    1000 / FRAMES_PER_SECOND - 4,
  );
}

function put(globe: SVGSVGElement, index: number, outlines: Outlines): void {
  const { land, graticule } = outlines.at(index);
  globe.querySelector(".land")!.setAttribute("d", land);
  globe.querySelector(".graticule")!.setAttribute("d", graticule);
  shows.set(globe, index);
}

export const drawing = () => ({
  running: page !== null || rest !== undefined,
  earths: globes.size,
  frames: outlines?.kept ?? 0,
  shown,
});
