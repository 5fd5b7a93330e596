import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { ChainDoc } from "../src/chain/types";
import { choose } from "./hands";
import { firmServer, ownBrowser, type Place } from "./places";

let place: Place;
let browser: Awaited<ReturnType<typeof ownBrowser>>;
beforeAll(async () => {
  [place, browser] = await Promise.all([firmServer(), ownBrowser()]);
});
afterAll(async () => {
  await browser.discard();
  await place.close();
});

/** A fast typist doesn't look whether the form is ready. */
const PACE = { delay: 30 };

const PEOPLE = ["Greta Lund", "Ben Howe", "Nora Quist", "Cyrus Orr", "Dora Fry", "Hal Day"];
const deeds = PEOPLE.slice(1).map((grantee, at) => ({
  date: `${1881 + 7 * at}-0${at + 1}-1${at}`,
  grantor: PEOPLE[at]!,
  grantee,
  book: String(30 + at),
  page: String(101 + at),
}));

async function form(page: Page, title: string, keys: (string | { press: string })[]): Promise<void> {
  for (const text of keys) {
    if (typeof text === "string") await page.keyboard.type(text, PACE);
    else await page.keyboard.press(text.press);
  }
  await page.keyboard.press("Enter");
  await page.getByRole("dialog", { name: title }).waitFor({ state: "detached" });
}

const TAB = { press: "Tab" };
const tabs = (count: number) => Array.from({ length: count }, () => TAB);

test.each([
  ["a fast machine", 1],
  ["a slow machine", 4],
])("what is typed by Tab and Enter alone is what the chain holds, on %s", async (name, slower) => {
  const page = await browser.open(place.address);
  const session = await page.context().newCDPSession(page);
  await choose(page, "File", "New project…");
  await form(page, "New project", [`A day on ${name}`]);
  await page.getByRole("button", { name: "Use these" }).click(); // the project's units
  await page.getByText("No lots yet").waitFor();
  await session.send("Emulation.setCPUThrottlingRate", { rate: slower });

  await choose(page, "Edit", "New lot…");
  await form(page, "New lot", ["Map 7 Lot 16"]);
  await page.getByRole("dialog", { name: "Add instrument" }).waitFor();
  await form(page, "Add instrument", [TAB, "1870", ...tabs(2), PEOPLE[0]!]);
  for (const { date, grantee, book, page: at } of deeds) {
    await choose(page, "Edit", "Add instrument…");
    // The grantor is filled in: the owner before.
    await form(page, "Add instrument", [TAB, date, ...tabs(2), grantee, ...tabs(5), book, TAB, at]);
  }
  await choose(page, "Edit", "Split a lot…");
  await form(page, "Split a lot", [TAB, "Map 7 Lot 16-1", TAB, "1920", ...tabs(2), "Ida Holm"]);
  await session.send("Emulation.setCPUThrottlingRate", { rate: 1 });

  const doc: ChainDoc = await page.evaluate(() => Reflect.get(window, "CorvaneNext").chainView.graph.doc);
  expect(doc.lines.map((lot) => lot.name)).toEqual(["Map 7 Lot 16", "Map 7 Lot 16-1"]);
  expect(
    doc.events.map(({ date, grantor, grantee, instrument }) => ({
      date,
      grantor,
      grantee,
      book: instrument?.book,
      page: instrument?.page,
    })),
  ).toEqual([
    { date: "1870", grantor: undefined, grantee: PEOPLE[0] },
    ...deeds,
    { date: "1920", grantor: PEOPLE.at(-1), grantee: "Ida Holm" },
  ]);
  expect(browser.trouble).toEqual([]);
  await page.close();
});
