import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { choose, drag } from "./hands";
import { barriers, LOOKS, wear } from "./looks";
import { firmServer, ownBrowser, type Place } from "./places";

let place: Place;
let browser: Awaited<ReturnType<typeof ownBrowser>>;
let page: Page;

beforeAll(async () => {
  [place, browser] = await Promise.all([firmServer(), ownBrowser()]);
  page = await browser.open(place.address);
  await page.locator(".doc-mark").first().waitFor();
});
afterAll(async () => {
  await browser.discard();
  await place.close();
});

const words = (selector: string) => page.locator(selector).first().textContent();

test.each(LOOKS)("in %s, %s, what is done in one window shows in the others", async (_, mode, look) => {
  await wear(page, look, mode);
  const chain = (await page.locator(".ct-drawing").boundingBox())!;
  const ground = chain.y + chain.height - 8;
  await drag(page, [chain.x + 300, ground], [chain.x + chain.width * 0.6, ground]);
  const dates = () => Promise.all([".ct-now-date", ".tl-label", ".tf-sheet:has(.tf-selected) .tf-date"].map(words));
  await expect.poll(async () => (await dates()).join()).toMatch(/^(\w{3} 19\d\d),\1,\1$/);

  // The look before had the same deed open: its marks go as it opens again.
  await page.locator(".doc-mark").evaluateAll((marks) => {
    for (const { classList } of marks) classList.add("of-before");
  });
  await page.keyboard.press("Enter");
  const opened = async () => {
    const selected = await page.locator(".ct-drawing").getAttribute("aria-valuetext");
    const [, deed] = /Selected: ([\d-]+)/.exec(selected!)!;
    return (await words("#docPane .pane-head"))!.includes(deed!);
  };
  await expect.poll(opened).toBe(true);
  await page.locator(".tf-selected").first().waitFor();

  await page.locator('.doc-mark[data-kind="name"]:not(.of-before)').first().click();
  await page.locator(".tf-name-pin").first().waitFor();
  await page.locator(".tf-field").press("Escape");
  await expect.poll(() => page.locator(".tf-name-pin, .doc-mark.lit").count()).toBe(0);
});

test("one upright sheet of paper has every window, whole, and a form that is longer than the page", async () => {
  const sheet = await printed();
  for (const words of ["500 sft", "Map 3 Lot 21", "Approximate", "Recorded plan"]) expect(sheet).toContain(words);
  const size = page.viewportSize()!;
  await page.setViewportSize({ width: 1024, height: 700 });
  await choose(page, "Edit", "Add instrument…");
  await page.getByRole("dialog").waitFor();
  expect(await printed()).toContain("Docket");
  await page.keyboard.press("Escape");
  await page.setViewportSize({ width: 700, height: 900 }); // one column, and paper has room for more
  expect(await printed({ landscape: true })).toContain("Recorded plan");
  await page.setViewportSize(size);
});

async function printed(options = {}): Promise<string> {
  const pdf = await getDocument({ data: new Uint8Array(await page.pdf(options)), verbosity: 0 }).promise;
  expect(pdf.numPages).toBe(1);
  const { items } = await (await pdf.getPage(1)).getTextContent();
  await pdf.destroy();
  return items.map((item) => ("str" in item ? item.str : "")).join(" ");
}

test("where no agent works, its windows say so, and the console is quiet", async () => {
  for (const [name, words] of [
    ["Costs", "Costs show here once Merro is working on this server."],
    ["Merro's Workers", "Merro's data folder isn't connected to this Corvane server"],
  ] as const) {
    await choose(page, "Window", name);
    await page.getByRole("region", { name }).getByText(words).waitFor();
    await choose(page, "Window", name);
  }
  expect(browser.trouble).toEqual([]);
});

test.each([1440, 400])("%i pixels wide, everybody can use every window in every look", async (width) => {
  await page.setViewportSize({ width, height: 900 });
  for (const [, mode, look] of LOOKS) {
    await wear(page, look, mode);
    expect(await barriers(page), `${look} ${mode}`).toEqual([]);
  }
  expect(browser.trouble).toEqual([]);
});
