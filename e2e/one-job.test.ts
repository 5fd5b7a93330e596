import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { Chain } from "../src/chain";
import type { ChainDoc } from "../src/chain/types";
import type { Feet, MapDoc } from "../src/deedmap/types";
import { onePage } from "../src/frame/pdf.fixture";
import type { FakeAgent } from "./fake-agent";
import { choose, clickOnMap, dropOnMap } from "./hands";
import { agentServer, ownBrowser } from "./places";
import { fileOf, surveyFiles } from "./survey-files";

const SOON = { timeout: 20_000 };
const JOB = "Howe Farm";

/** Each lot as its deed walks it, from its south-west corner; the last call closes it. */
const LOTS: Record<string, { calls: string; corners: Feet[] }> = {
  A: {
    calls: "thence North 600 feet\nEast 400 feet\nSouth 600 feet\nWest 400 feet to the point of beginning",
    corners: [
      [-500, -300],
      [-500, 300],
      [-100, 300],
      [-100, -300],
    ],
  },
  B: {
    calls: "thence North 600 feet\nEast 300 feet\nSouth 600 feet\nWest 300 feet to the point of beginning",
    corners: [
      [-50, -300],
      [-50, 300],
      [250, 300],
      [250, -300],
    ],
  },
};

type Box = readonly [left: number, top: number, right: number, bottom: number];
/** Where the deed names its grantor, in parts of the page. */
const GRANTOR: Box = [0.08, 0.42, 0.37, 0.53];

let place: FakeAgent;
let browser: Awaited<ReturnType<typeof ownBrowser>>;
let page: Page;

// One job, each stage on the work of the one before it.
beforeAll(async () => {
  [place, browser] = await Promise.all([agentServer(), ownBrowser()]);
  page = await browser.open(place.address);
}, 60_000);
afterAll(async () => {
  await browser.discard();
  await place.close();
});

test("a new map has its units, a surveyor's drawing and points", { timeout: 60_000 }, async () => {
  await choose(page, "File", "New project…");
  await page.getByLabel("Project name").fill(JOB);
  await press("Create");
  await press("Use these"); // the project's units
  const drawing = surveyFiles().find(({ name }) => name === "site.dxf")!;
  await dropOnMap(page, [drawing, fileOf("shots.csv", "1,-300,-500,12.5,IP\n2,900,1300,12.1,PK\n")]);
  await page.getByLabel("Coordinates").selectOption("map");
  await press("Add the points");
  await expect
    .poll(async () => (await map()).layers, SOON)
    .toMatchObject([
      { name: "site", type: "cad" },
      { name: "Points: shots", type: "lots", monuments: [{ at: [-500, -300] }, { at: [1300, 900] }] },
    ]);
});

test("a chain is begun by hand, with a scan whose words are marked", { timeout: 90_000 }, async () => {
  await choose(page, "Edit", "New lot…");
  await fill({ Name: "A" });
  await press("Add lot");
  await record("Add instrument", { Date: "1850", "Grantee (to)": "Ann Howe" });
  await choose(page, "Edit", "Add instrument…");
  await record("Add instrument", { Date: "1880-05-06", "Grantee (to)": "Ben Howe" });

  await page.locator(".ct-dot").last().click();
  const chooser = page.waitForEvent("filechooser");
  await choose(page, "Edit", "Attach document…");
  await (await chooser).setFiles([fileOf("1880.pdf", onePage("Ann Howe to Ben Howe"))]);
  await page.getByText("Attached 1880.pdf").waitFor();
  await choose(page, "Edit", "Mark words in the document");
  await boxOver(GRANTOR);
  const card = page.getByRole("dialog", { name: "Annotate these words" });
  await card.getByRole("button", { name: "Save" }).click();
  await card.waitFor({ state: "hidden" });
  expect((await chain()).events[1]!.documents![0]).toMatchObject({ annotations: [{ quote: "Ann Howe" }] });
});

test("lots are split and joined", { timeout: 60_000 }, async () => {
  for (const [lot, year, owner] of [
    ["B", "1940", "Gale Orr"],
    ["C", "1945", "Kim Lund"],
  ] as const) {
    await choose(page, "Edit", "Split a lot…");
    await record("Split", { "New lot's name": lot, Date: year, "Grantee (to)": owner });
  }
  await choose(page, "Edit", "Merge lots…");
  await record("Merge", { Date: "1950", "Grantor (from)": "Kim Lund", "Grantee (to)": "Ben Howe" });
  const told = (await chain()).events.map(({ line, date, grantee }) => [line, date, grantee].join(" "));
  expect(told).toEqual([
    "A 1850 Ann Howe",
    "A 1880-05-06 Ben Howe",
    "B 1940 Gale Orr",
    "C 1945 Kim Lund",
    "A 1950 Ben Howe",
  ]);
});

test("two lots are drawn from their deeds' calls", { timeout: 90_000 }, async () => {
  await press("Fit to layers");
  await press("Edit lots");
  for (const [name, { calls, corners }] of Object.entries(LOTS)) {
    await page.keyboard.press("b");
    await clickOnMap(page, corners[0]!);
    await page.getByLabel("The deed's calls").fill(calls);
    await press("Draw these lines");
    await page.keyboard.press("p");
    for (const corner of corners) await clickOnMap(page, corner);
    await page.keyboard.press("Enter");
    await page.getByLabel("Which lot of the chain of title").selectOption({ label: `Lot ${name}` });
  }
  await press("Done");
  const { lots } = (await map()).layers.at(-1)!;
  expect(lots).toMatchObject([
    { line: "A", corners: { length: 4 } },
    { line: "B", corners: { length: 4 } },
  ]);
});

test("the chain has no error", async () => {
  expect(Chain.validate(await chain()).ok).toBe(true);
});

test("the client opens the finished project in the view-only edition", { timeout: 60_000 }, async () => {
  await choose(page, "File", "Export Finished Project…");
  const download = page.waitForEvent("download");
  await press("Export");
  const finished = await readFile(await (await download).path());

  const client = await browser.open(`file://${process.cwd()}/dist/offline/corvane-viewer.html`);
  await client.keyboard.press("Control+O");
  await client.locator(".file-drop input").setInputFiles(fileOf("job.corvane", finished));
  await client.getByRole("button", { name: JOB }).waitFor();
  expect(await map(client)).toEqual(await map());
  expect(browser.trouble).toEqual([]);
});

const press = (name: string) => page.getByRole("button", { name, exact: true }).click();

async function fill(fields: Record<string, string>): Promise<void> {
  for (const [label, text] of Object.entries(fields)) await page.getByLabel(label, { exact: true }).fill(text);
}

/** The form closes once the chain is saved. */
async function record(button: string, fields: Record<string, string>): Promise<void> {
  await fill(fields);
  await press(button);
  await expect.poll(() => page.getByRole("button", { name: button, exact: true }).count(), SOON).toBe(0);
}

/** Drags a box over a part of the deed's first page. */
async function boxOver([left, top, right, bottom]: Box): Promise<void> {
  const { x, y, width, height } = (await page.locator(".doc-page canvas").first().boundingBox())!;
  await page.mouse.move(x + width * left, y + height * top);
  await page.mouse.down();
  await page.mouse.move(x + width * right, y + height * bottom, { steps: 4 });
  await page.mouse.up();
}

const map = (where = page): Promise<MapDoc> => where.evaluate(() => Reflect.get(window, "CorvaneNext").deedmap.doc);

const chain = (where = page): Promise<ChainDoc> =>
  where.evaluate(() => Reflect.get(window, "CorvaneNext").chainView.graph.doc);
