/*
 * Follows a first visitor through the starter job, a day's work that must outlast the browser, and
 * a job carried to the offline copy. The first two tests run once against the firm's server and
 * once against the page's own store, with the same expectations for both. What is drawn and kept
 * is read from the page's `CorvaneNext.deedmap` by the helpers at the end, and polled where the
 * page needs time to catch up.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { dropOnMap, newProject } from "./hands";
import { firmServer, ownBrowser, type Place, webHost } from "./places";
import { fileOf, surveyFiles } from "./survey-files";

// Each row gets its own place and browser, so what one run saves isn't there in the other.
describe.each([
  ["the firm's server", firmServer],
  ["the page's own store", webHost],
])("with %s", (_, begin) => {
  let place: Place;
  let browser: Awaited<ReturnType<typeof ownBrowser>>;
  beforeAll(async () => {
    [place, browser] = await Promise.all([begin(), ownBrowser({ isRestarted: true })]);
  });
  afterAll(async () => {
    await browser.discard();
    await place.close();
  });

  test("a first visitor sees the starter job in every window, at one date", async () => {
    const page = await browser.open(place.address);
    await page.getByRole("button", { name: "Wescombe Cove" }).waitFor();
    await page
      .getByText(/^Sh\. \d+ of \d+$/)
      .first()
      .waitFor();
    await openDeed(page).waitFor();
    // Seen first at the date the page opens with; without this, its absence in 1900 would prove
    // nothing.
    await expect.poll(() => drawnLots(page)).toContain("Lot 20");

    // In 1900 the farms were whole: the map shows what the Chain of Title says of that date.
    await page.evaluate(() => Reflect.get(window, "CorvaneNext").timeline.set(1900));
    await expect.poll(() => drawnLots(page)).not.toContain("Lot 20");
    expect(browser.trouble).toEqual([]);
    await page.close();
  });

  // Two layers are placed and locked and a third is hidden, then the page is reloaded and the
  // whole browser closed. The layers must come back the same from wherever the place keeps them.
  test("a day's work is there again after the browser was closed", async () => {
    let page = await browser.open(place.address);
    await newProject(page, "Howe Farm");
    // A drawing, a photo and a list with a single point: one file for each type of layer expected
    // below.
    const files = surveyFiles().filter(({ name }) => ["photo.png", "site.dxf"].includes(name));
    await dropOnMap(page, [...files, fileOf("shots.csv", "1,-150,-400,12.5,IP")]);
    await page.getByRole("button", { name: "Position site" }).waitFor();
    await page.getByRole("button", { name: "Add the points" }).click();
    for (const layer of ["photo", "site"]) {
      await page.getByRole("button", { name: `Position ${layer}` }).click();
      await page.getByText(`Positioning ${layer}`).waitFor();
      // Takes the number field or, failing that, a text field. The 1250 must come back as
      // `placement.e`.
      await page.getByRole("spinbutton").or(page.getByRole("textbox")).first().fill("1250");
      await page.getByRole("button", { name: "Lock position" }).click();
    }
    await page.getByRole("button", { name: "Layers", exact: true }).click();
    await page.getByRole("checkbox", { name: "Hide Points: shots" }).click();
    // `evaluate` hands over a copy, so this stays as it was while the page goes away.
    const before = await layersOf(page);
    await page.reload(); // in the very moment of the last change
    await page.getByRole("button", { name: "Howe Farm" }).waitFor();
    await browser.close();

    // Opened anew after the browser was closed, so nothing held in the old page's memory can help.
    page = await browser.open(place.address);
    await page.getByRole("button", { name: "Howe Farm" }).waitFor();
    expect(await layersOf(page)).toEqual(before);
    // Being equal isn't enough: if the work had never been taken in, both lists would be equally
    // wrong. This checks that there was something to keep.
    expect(before).toMatchObject([
      { name: "photo", type: "raster", locked: true, placement: { e: 1250 } },
      { name: "site", type: "cad", locked: true, placement: { e: 1250 } },
      { name: "Points: shots", type: "lots", visible: false },
    ]);
    expect(browser.trouble).toEqual([]);
  });
});

test("a job downloaded from the server opens in the offline copy, which starts empty", async () => {
  // This test has a place and a browser of its own, outside the hooks above, so the `finally` has
  // to end them even when a check fails.
  const [place, browser] = await Promise.all([firmServer(), ownBrowser()]);
  try {
    const served = await browser.open(place.address);
    await openDeed(served).waitFor();
    // Listens before the keys are pressed, or the download could begin unheard.
    const download = served.waitForEvent("download");
    await served.keyboard.press("Control+Shift+S");
    // Waits until the download is complete.
    const job = await (await download).path();

    const page = await browser.open(`file://${process.cwd()}/dist/offline/corvane.html`);
    // The empty start matters: the lots and the deed seen later can then only have come from the
    // file.
    await page.getByText("Open or start a map here.").waitFor();
    await page.getByRole("button", { name: "Got it" }).click(); // what is new in this version
    await page.keyboard.press("Control+O");
    await page.getByText("No projects yet.").waitFor();
    await page.locator(".file-drop input").setInputFiles({
      name: "job.corvane",
      mimeType: "application/zip",
      buffer: await readFile(job),
    });
    await expect.poll(() => drawnLots(page)).toContain("Lot 20");
    await openDeed(page).waitFor();
    expect(page.workers()).not.toHaveLength(0); // Safari reads no deed without
    expect(browser.trouble).toEqual([]);
  } finally {
    await browser.discard();
    await place.close();
  }
});

/**
 * The viewer may draw a page as a canvas or as an image; either counts as an open deed.
 */
const openDeed = (page: Page) => page.locator(".doc-viewer canvas, .doc-viewer img").first();

/**
 * Takes the labels alone, as what `evaluate` returns is copied out of the page.
 */
const drawnLots = (page: Page): Promise<string[]> =>
  page.evaluate(() =>
    Reflect.get(window, "CorvaneNext").deedmap.lotGroups.map(({ label }: { label: string }) => label),
  );

const layersOf = (page: Page): Promise<Record<string, unknown>[]> =>
  page.evaluate(() => Reflect.get(window, "CorvaneNext").deedmap.doc.layers);
