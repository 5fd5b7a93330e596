import { pause } from "../../../../base";

/** A page that goes is gone by then. */
const GONE_BY_THEN_MS = 500;

/**
 * A page that is being left fails its requests, and its code runs on for a moment: it would go on without a file, or
 * keep a failure that was none. Whoever awaits this after a failure goes on only in a page that stays.
 */
export function hearLeaving(): () => Promise<void> {
  let mayGo = false;
  let isLeft = false;
  addEventListener("beforeunload", () => {
    mayGo = true; // or the owner thinks better of it
  });
  addEventListener("pagehide", () => {
    isLeft = true;
  });
  addEventListener("pageshow", () => {
    isLeft = false; // the browser kept the page, and shows it again
  });
  return async () => {
    if (mayGo) await pause(GONE_BY_THEN_MS); // the requests fail first
    if (isLeft) await new Promise((back) => addEventListener("pageshow", back, { once: true }));
  };
}
