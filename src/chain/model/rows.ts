/** Finding instruments by date or rank in a lot's own list, which stands in order: old lots have thousands. */
import type { EventNode } from "../types";

/** How many come before a date. */
export function countBefore(events: readonly EventNode[], key: number): number {
  return countWhile(events, (event) => event.key < key);
}

/** How many are dated on or before a date. */
export function countUpTo(events: readonly EventNode[], key: number): number {
  return countWhile(events, (event) => event.key <= key);
}

/** The instrument before another, on its lot or its share. */
export function eventBefore(events: readonly EventNode[], event: EventNode): EventNode | undefined {
  return events[countWhile(events, ({ seq }) => seq < event.seq) - 1];
}

/** How many stand before the first for which it doesn't hold. */
export function countWhile(events: readonly EventNode[], holds: (event: EventNode) => boolean): number {
  let [low, high] = [0, events.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (holds(events[middle]!)) low = middle + 1;
    else high = middle;
  }
  return low;
}
