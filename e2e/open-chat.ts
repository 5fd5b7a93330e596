import type { Page } from "playwright-core";
import { afterEach, beforeEach } from "vitest";
import { type FakeAgent, turn, words } from "./fake-agent";
import { agentServer, ownBrowser } from "./places";

// Before each test of the file that imports this, a person has the chat open, on a server with the stand-in for the agent.

export let agent: FakeAgent;
export let page: Page;
export let map: string;
let browser: Awaited<ReturnType<typeof ownBrowser>>;

beforeEach(async () => {
  [agent, browser] = await Promise.all([agentServer(), ownBrowser()]);
  page = await browser.open(agent.address);
  await page.clock.install();
  await settled();
  map = await page.evaluate(() => Reflect.get(window, "CorvaneNext").deedmap.path);
});
afterEach(async () => {
  await browser.discard();
  await agent.close();
});

export async function settled(): Promise<void> {
  await page.locator(".doc-mark").first().waitFor();
  await page.evaluate(() => Reflect.get(window, "CorvaneNext").windows.open("chat"));
}

/** The page's clock goes ahead: whatever waits for its next look, looks. */
export async function soon(ms = 2500): Promise<void> {
  await page.waitForTimeout(100);
  await page.clock.fastForward(ms);
}

export const log = () => page.locator("#chatLog");
export const box = () => page.locator("#chatInput");
export const says = (text: string) => log().getByText(text).last().waitFor();
export const QUESTION = "Who owns Lot 14?";

export async function ask({ auto = false, press = () => page.keyboard.press("Enter") as Promise<unknown> } = {}) {
  if (auto) await page.locator("#chatAuto").click();
  await box().fill(QUESTION);
  await press();
}

export const never = new Promise<void>(() => {});

export const aColleaguesJob = () => {
  agent.works(turn(1), words("A colleague's work."), never);
  agent.jobs.start({ title: "Theirs", project: { map }, auto: true });
};

/** Something waits there until the test lets it go on. */
export function gate() {
  let open = () => {};
  const opened = new Promise<void>((goOn) => {
    open = goOn;
  });
  return { opened, open };
}
