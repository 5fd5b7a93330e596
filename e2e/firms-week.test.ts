/*
 * Walks one firm's server through a week of work on projects: making, bringing in, saving through
 * an outage, exporting and deleting. The tests share the server, the browser and one page and
 * build on each other, so they run in this order: the first downloads the `job` that the second
 * brings in, and makes the project that a later one deletes. The helpers at the end compare what
 * the page holds with what the server has saved.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { choose, newProject, toldInPassing } from "./hands";
import { barriers, LOOKS, wear } from "./looks";
import { type FirmServer, firmServer, ownBrowser } from "./places";

const JOB = "Wescombe Cove: Tax Map 3";

/**
 * Made once for all the tests, so each starts from what the one before it left open and saved.
 */
let server: FirmServer;
let browser: Awaited<ReturnType<typeof ownBrowser>>;
let page: Page;
/** The starter job's file as it was downloaded on the first day. */
let job: Buffer;

beforeAll(async () => {
  [server, browser] = await Promise.all([firmServer(), ownBrowser()]);
  // Only now is there an address to open.
  page = await browser.open(server.address);
});
afterAll(async () => {
  // The browser goes first, so that no open page still asks a server that is gone.
  await browser.discard();
  await server.close();
});

test("a project is made, and the Project menu goes from one to the other", async () => {
  await page.getByRole("button", { name: JOB }).waitFor();
  await newProject(page, "Wescombe");
  await isOpen("Wescombe");
  expect(await page.title()).toBe("Wescombe — Corvane");
  const heads = page.locator("[data-window] :is(.pane-head, .dm-toolbar):visible");
  await expect.poll(() => heads.filter({ hasText: "Wescombe" }).count()).toBe(4);
  await choose(page, "Project", JOB);
  await isOpen(JOB);
  // Taken while the tax map's sheet still shows. The next test tells this copy from the changed
  // one by that.
  job = await downloaded(() => choose(page, "File", "Download"));
});

// The sheet is hidden in the project, while the downloaded file still shows it. Keeping both opens
// a second folder, "-2", with the sheet shown, and leaves the first hidden; replacing then brings
// the shown sheet into the first folder.
test("a project file comes in beside the project, or in its place", async () => {
  await hide("Tax Map 3");
  // The change must be on the server before the file comes in, or the check that the first copy
  // was left alone would have nothing to find.
  await expect.poll(() => hiddenOnServer("mount-desert-tax-map-3")).toBe(true);

  await bring(page, job);
  await page.getByRole("button", { name: "Keep both" }).click();
  await expect.poll(folder).toBe("mount-desert-tax-map-3-2");
  // The first copy on the server is still hidden, and the page shows the new one.
  expect([await hiddenOnServer("mount-desert-tax-map-3"), await hidden(page)]).toEqual([true, false]);

  await bring(page, job);
  await page.getByRole("button", { name: "Replace the copy here" }).click();
  await expect.poll(folder).toBe("mount-desert-tax-map-3");
  expect(await hiddenOnServer("mount-desert-tax-map-3")).toBe(false);
  await expect.poll(() => hidden(page)).toBe(false);
});

test("a change made while the server was down is saved when it is back, and a colleague sees it", async () => {
  const colleague = await browser.open(server.address);
  await colleague.getByRole("button", { name: JOB }).waitFor();
  // Checked before the outage, which fills this list with failed requests of its own.
  expect(browser.trouble).toEqual([]);

  await server.stop();
  await hide("Tax Map 3");
  // Waits until the page has noticed the outage. If the server came back sooner, the change might
  // be saved as usual and the test would show nothing.
  await page.getByText("Not saved").waitFor();
  await server.start();
  await expect.poll(() => hiddenOnServer("mount-desert-tax-map-3")).toBe(true);
  // The colleague's page was opened before the change and isn't reloaded, so the change has to
  // reach it by itself.
  await expect.poll(() => hidden(colleague)).toBe(true);
  await colleague.close();
  // Emptied in place, as the later tests expect this same list to be empty.
  browser.trouble.length = 0; // the browser says each request that found no server
});

test("a client opens the finished project in the view-only edition", async () => {
  await choose(page, "File", "Export Finished Project…");
  await page.getByText(/nothing in this project refers to will be left out/).waitFor();
  const finished = await downloaded(() => page.getByRole("button", { name: "Export", exact: true }).click());

  // Opened from the disk with no server, so the offline edition must have been built before the
  // tests run.
  const client = await browser.open(`file://${process.cwd()}/dist/offline/corvane-viewer.html`);
  await bring(client, finished);
  await client.getByRole("button", { name: JOB }).waitFor();
  await toldInPassing(client, `Opened "${JOB}": a finished project, opened as a new project.`);
  // A function, so that each poll asks the page anew.
  const lots = () => client.evaluate(() => Reflect.get(window, "CorvaneNext").deedmap.lotGroups.length);
  await expect.poll(lots).toBeGreaterThan(0);
  await client.close();
});

// Deleted twice, since a restored project must be deleted again before it can be deleted forever.
// Restoring asks for no confirmation; both ways of deleting do.
test("a deleted project comes back when asked, and is gone for good when asked", async () => {
  await choose(page, "File", "Projects…");
  const dialog = page.getByRole("dialog", { name: "Projects", exact: true });
  // Names match by part unless `exact` is set, and "Delete" is a part of "Delete Forever".
  const press = (name: string) => dialog.getByRole("button", { name, exact: true }).click();
  // The question opens over the list of projects, and both are dialogs; the last one is the
  // question.
  const confirm = (name: string) => page.getByRole("dialog").last().getByRole("button", { name, exact: true }).click();

  await press("Delete Wescombe");
  await confirm("Delete");
  await press("Restore Wescombe");
  await press("Delete Wescombe");
  await confirm("Delete");
  await press("Delete Forever Wescombe");
  await confirm("Delete Forever");
  await page.getByText(/^Deleted for good, with its history/).waitFor();
  await page.keyboard.press("Escape");
  await expect.poll(() => dialog.getByText("Wescombe", { exact: true }).count()).toBe(0);
  await page.keyboard.press("Escape");
  expect(browser.trouble).toEqual([]);
});

test("everybody can use the dialogs about projects, in every look", async () => {
  for (const item of ["Open project…", "Project Files…", "Projects…", "Export Finished Project…", "Export map…"]) {
    await choose(page, "File", item);
    // Waits for something to choose from. A dialog still empty would have few barriers to find,
    // and the check would pass too easily.
    await page.getByRole("dialog").locator(":is(li, .pick, .choice):visible").first().waitFor();
    for (const [, mode, look] of LOOKS) {
      await wear(page, look, mode);
      // The label tells which dialog, look and mode failed, as one test goes through them all.
      expect(await barriers(page, ".dlg"), `${item} ${look} ${mode}`).toEqual([]);
    }
    await page.keyboard.press("Escape");
  }
});

const isOpen = (title: string) => page.getByRole("button", { name: title }).waitFor();

/**
 * The folder is the last part but one: "/outbox/deedmaps/mount-desert-tax-map-3/tax-map-3.deedmap"
 * gives "mount-desert-tax-map-3". It tells apart copies that have the same title.
 */
const folder = (): Promise<string> =>
  page.evaluate(() => Reflect.get(window, "CorvaneNext").deedmap.path.split("/").at(-2));

/**
 * Clicks rather than sets, so a second call for the same layer would show it again. `isVisible`
 * answers at once without waiting; the Layers button is pressed only if the box isn't in sight.
 */
async function hide(layer: string): Promise<void> {
  const box = page.getByRole("checkbox", { name: `Hide ${layer}` });
  if (!(await box.isVisible())) await page.getByRole("button", { name: "Layers", exact: true }).click();
  await box.click();
}

/** Whether the tax map's sheet is, in the page. */
const hidden = (where: Page): Promise<boolean> =>
  where.evaluate(() => !Reflect.get(window, "CorvaneNext").deedmap.doc.layers[0].visible);

/**
 * Reads the saved file and not the page, so it is true only once the change has been stored. The
 * address must end with a slash, as "api" is put right after it.
 */
async function hiddenOnServer(folder: string): Promise<boolean> {
  const path = `/outbox/deedmaps/${folder}/tax-map-3.deedmap`;
  const answer = await fetch(`${server.address}api/deedmap?path=${path}`);
  return !(await answer.json()).doc.layers[0].visible;
}

async function downloaded(press: () => Promise<void>): Promise<Buffer> {
  // Listens before the press, since a quick download could otherwise begin unheard. It listens on
  // the shared `page`, so `press` must act there.
  const download = page.waitForEvent("download");
  await press();
  return readFile(await (await download).path());
}

/**
 * The file is given from memory under a fixed name, so nothing has to be written to disk first.
 */
async function bring(where: Page, file: Buffer): Promise<void> {
  await where.keyboard.press("Control+O");
  const name = "job.corvane";
  await where.locator(".file-drop input").setInputFiles({ name, mimeType: "application/zip", buffer: file });
}
