import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { startChromium } from "../scripts/chromium.mjs";
import { firmServer } from "./places";

test("what two fingers enlarged on a tablet they make small again on any window", async () => {
  const [place, browser] = await Promise.all([firmServer(), startChromium()]);
  try {
    const page = await browser.newPage({ viewport: { width: 820, height: 1180 }, isMobile: true, hasTouch: true });
    await page.goto(place.address);
    await page.locator(".doc-mark").first().waitFor();
    const scale = () => page.evaluate(() => visualViewport!.scale);
    for (const name of [".doc-page", ".tf-sheet"]) {
      const { x, y, width, height } = (await page.locator(name).first().boundingBox())!;
      const [across, down] = [x + width / 2, y + height / 2];
      await spread(page, [across, 20], 40, 80); // on the menu bar
      await expect.poll(scale).toBeGreaterThan(1.2);
      await spread(page, [across / (await scale()), down], 100, 20); // in pixels of the page
      await expect.poll(scale).toBe(1);
    }
  } finally {
    await browser.close();
    await place.close();
  }
});

/** Two fingers side by side, each so far from the middle. */
async function spread(page: Page, [x, y]: readonly [number, number], from: number, to: number): Promise<void> {
  const hand = await page.context().newCDPSession(page);
  for (let step = 0; step <= 8; step++) {
    const apart = from + (step / 8) * (to - from);
    const touchPoints = [-apart, apart].map((aside, id) => ({ x: x + aside, y, id }));
    await hand.send("Input.dispatchTouchEvent", { type: step ? "touchMove" : "touchStart", touchPoints });
  }
  await hand.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  await hand.detach();
}
