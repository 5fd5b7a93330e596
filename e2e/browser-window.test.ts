import type { Locator, Page } from "playwright-core";
import { afterEach, beforeEach, expect, test } from "vitest";
import { toldInPassing } from "./hands";
import { agentServer, ownBrowser } from "./places";

let agent: Awaited<ReturnType<typeof agentServer>>;
let browser: Awaited<ReturnType<typeof ownBrowser>>;
let page: Page;
beforeEach(async () => {
  [agent, browser] = await Promise.all([agentServer(), ownBrowser()]);
});
afterEach(async () => {
  await browser.discard();
  await agent.close();
});

async function openWindow(): Promise<void> {
  page = await browser.open(agent.address);
  await page.evaluate(() => Reflect.get(window, "CorvaneNext").windows.open("web"));
}
const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
const sent = () => agent.browsers.sent.filter(({ kind }) => kind !== "resize" && kind !== "move");

test("the owner watches Merro's browser, takes it, works in it and hands it back", async () => {
  agent.browsers.set("b1", { title: "Plan 40", say: "Ashmere: looking for the plan", downloads: ["plan-40.txt"] });
  await openWindow();
  const picture = page.locator(".web-picture");
  await picture.click();
  await press("Take Over");
  await page.getByText("Yours", { exact: true }).waitFor();
  expect(sent()).toEqual([]); // the press that asked went nowhere

  // The browser's own screen takes the window's size, so that its page is as sharp as any.
  await expect.poll(() => agent.browsers.sent.some(({ kind }) => kind === "resize")).toBe(true);
  await expect.poll(() => page.locator(".web-scale").textContent()).toBe("100%");
  const at = (x: number, y: number) => ({ position: { x, y } });
  await picture.click(at(100, 190));
  await page.keyboard.type("Quist");
  await page.evaluate(() => {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", ", Nora");
    document.body.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true })); // as Chrome did in 2024
  });
  await page.keyboard.press("Enter");
  await picture.dblclick(at(50, 50));
  await picture.click({ ...at(60, 60), button: "right" });
  await page.mouse.wheel(0, 120);
  await expect.poll(() => sent().at(-1)?.kind).toBe("scroll");
  // A busy machine sends a word in several pieces.
  const told = sent().map(
    ({ kind, text, key, button, double }) => text ?? `[${[kind, key ?? button ?? double].join(" ")}]`,
  );
  expect(told.join("")).toBe("[click left]Quist, Nora[key Enter][click left][click true][click right][scroll ]");

  const [file] = await Promise.all([page.waitForEvent("download"), press("Save")]);
  expect(file.suggestedFilename()).toBe("plan-40.txt");
  await press("Merro");
  await expect.poll(() => agent.browsers.all.get("b1")?.state).toBe("working");

  const [alone] = await Promise.all([page.waitForEvent("popup"), press("Pop Out")]);
  await alone.getByRole("tab", { name: "Plan 40" }).waitFor();
  await alone.locator(".web-picture").waitFor();
  expect(browser.trouble).toEqual([]);
});

test("a browser with a screen of its own is used through it", async () => {
  agent.browsers.set("b1", { title: "Plan 40", view: "screen" });
  await openWindow();
  const canvas = page.locator(".web-screen canvas");
  await canvas.click();
  const screen = () => agent.browsers.screens.get("b1");
  expect(screen()).toMatchObject({ presses: 0, keys: [] });
  await press("Take Over");
  await page.getByText("Yours", { exact: true }).waitFor();

  await canvas.click();
  await page.keyboard.type("ab");
  await page.mouse.wheel(0, 200);
  await expect.poll(() => screen()?.keys).toEqual([97, 98]);
  await expect.poll(() => screen()!.presses).toBeGreaterThan(1); // the press, and the wheel's turns
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  agent.browsers.input({ id: "b1", kind: "type", text: "Book 6994" });
  await page.keyboard.press("Control+c");
  await toldInPassing(page, "Copied from Merro's browser.");
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe("Book 6994");
  await page.keyboard.press("Control+v");
  await expect.poll(() => sent().at(-1)).toMatchObject({ kind: "type", text: "Book 6994" });
  const [c, v] = [99, 118];
  expect(screen()!.keys).not.toContain(c);
  expect(screen()!.keys).not.toContain(v);
  expect(screen()!.views).toBe(1);
});

test("a screen is used by keyboard alone, left again, and back after its line broke", async () => {
  agent.browsers.set("b1", { title: "Plan 40", view: "screen" });
  await openWindow();
  const canvas = page.locator(".web-screen canvas");
  await canvas.waitFor();
  await page.getByRole("button", { name: "You", exact: true }).press("Enter");
  await page.getByText("Yours", { exact: true }).waitFor();
  const area = page.getByRole("application", { name: "F10 leaves it." });
  const tabTo = async (to: Locator) => {
    const isIn = () => to.evaluate((el) => el.contains(document.activeElement));
    for (let at = 0; at < 12 && !(await isIn()); at++) await page.keyboard.press("Tab");
  };
  await tabTo(area);
  const screen = agent.browsers.screens.get("b1")!;
  await page.keyboard.type("a");
  await page.keyboard.press("Tab");
  const [a, tab, b] = [97, 0xff09, 98];
  await expect.poll(() => screen.keys).toEqual([a, tab]);
  await page.keyboard.press("F10");
  expect(await page.evaluate(() => document.activeElement?.textContent)).toBe("File");
  const merro = page.getByRole("button", { name: "Merro", exact: true });
  await page.getByRole("textbox", { name: "Address" }).focus();
  await tabTo(merro); // whoever hands it back must not come through the page, which keeps the keys
  expect(await merro.evaluate((el) => el === document.activeElement)).toBe(true);

  agent.browsers.sentAway = 0;
  screen.hangUp();
  await page.locator(".web-picture").waitFor(); // it stands in, and can be used
  await expect.poll(() => agent.browsers.sentAway).toBeGreaterThan(1);
  agent.browsers.sentAway = null;
  await canvas.click();
  await page.keyboard.type("b");
  await expect.poll(() => screen.keys).toEqual([a, tab, b]);
});
