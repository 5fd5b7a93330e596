import type { Browser, Page } from "playwright-core";
import { startChromium } from "../../../scripts/chromium.mjs";
import type { Send } from "./pierce";

/** A page as the owner's own tabs show one: nothing of Corvane's is in it but what a test puts there. */
export async function visitedPage(): Promise<{ browser: Browser; page: Page; send: Send }> {
  const browser = await startChromium();
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
  const session = await page.context().newCDPSession(page);
  return { browser, page, send: (method, params) => session.send(method as never, params as never) };
}
