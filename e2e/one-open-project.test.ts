import type { Page } from "playwright-core";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { ChainDoc } from "../src/chain/types";
import { words } from "./fake-agent";
import { toldInPassing } from "./hands";
import { agentServer, ownBrowser } from "./places";

/** A title office has many jobs that look alike: these two have the same lot, and deeds of the same ids. */
const jobOf = (title: string, book: string): ChainDoc => ({
  chain: "0.11",
  title,
  rev: 1,
  lines: [{ id: "P1", name: "P1" }],
  events: ["p11", "p12"].map((id, at) => ({
    ...{ id, line: "P1", date: `19${at + 5}0-06-01`, kind: "deed", grantor: "Howe", grantee: "Quist" },
    instrument: { book, page: String(at + 1) },
    description: `Land of ${title}, reserving to the grantor the right to take water from the spring.`,
    exceptions: [{ words: `reserving to the grantor the spring of ${title}`, kind: "reservation" }],
  })) as ChainDoc["events"],
  revisions: [],
});

let agent: Awaited<ReturnType<typeof agentServer>>;
let browser: Awaited<ReturnType<typeof ownBrowser>>;
let page: Page;
let [howe, lane, bare] = ["", "", ""];

beforeEach(async () => {
  [agent, browser] = await Promise.all([agentServer(), ownBrowser()]);
  page = await browser.open(agent.address);
  await page.locator(".doc-mark").first().waitFor();
  howe = await make(jobOf("Howe Farm", "100"));
  lane = await make(jobOf("Pine Lane", "888"));
  bare = await page.evaluate(async () => {
    const json = { title: "Bare" };
    return (await Reflect.get(window, "LocalApi").apiJSON("deedmaps", { method: "POST", json })).path;
  });
  await show(howe);
  await expect.poll(() => chainShown()).toBe("Howe Farm");
});
afterEach(async () => {
  await browser.discard();
  await agent.close();
});

const make = (doc: ChainDoc): Promise<string> =>
  page.evaluate(async (doc) => {
    const { api, apiJSON } = Reflect.get(window, "LocalApi");
    const { map, chain } = await apiJSON("projects", { method: "POST", json: { title: doc.title } });
    const path = `chain?path=${encodeURIComponent(chain)}`;
    const { mtime } = await apiJSON(path);
    await api(path, { method: "PUT", json: { doc, base_mtime: mtime } });
    return map;
  }, doc);

/** As a reply of Merro's does it too, whatever stands open. */
const show = (map: string) =>
  page.evaluate((map) => void Reflect.get(window, "CorvaneNext").projects.openMap(map), map);
const chainShown = () => page.evaluate(() => Reflect.get(window, "CorvaneNext").chainView.graph?.doc.title ?? "");
const mapShown = () => page.evaluate(() => Reflect.get(window, "CorvaneNext").deedmap.path);
const run = (id: string) => page.evaluate((id) => void Reflect.get(window, "CorvaneNext").commands.run(id), id);
const stored = (map: string): Promise<ChainDoc> =>
  page.evaluate(
    async (path) => {
      const { doc } = await Reflect.get(window, "LocalApi").apiJSON(`chain?path=${encodeURIComponent(path)}`);
      return doc;
    },
    map.replace(/\.deedmap$/, ".chain"),
  );

/** Answers to such requests stay on their way until they are let through. */
async function slow(what: RegExp): Promise<() => Promise<void>> {
  let open = () => {};
  const opened = new Promise<void>((goOn) => {
    open = goOn;
  });
  await page.route(what, async (route) => {
    await opened;
    await route.continue().catch(() => {}); // the page gave it up
  });
  return async () => {
    open();
    await page.unroute(what);
  };
}

test("while the next project's chain is on its way, nothing of the last one can be seen or changed", async () => {
  await page.evaluate(() => {
    const { chainView, chainEdit } = Reflect.get(window, "CorvaneNext");
    chainView.select("p12");
    chainEdit.setStatus("p12", "questioned");
  });
  const undo = () => page.evaluate(() => Reflect.get(window, "CorvaneNext").chainEdit.undoLabel);
  await expect.poll(undo).toContain("questioned");
  const changed = await stored(howe);

  const arrive = await slow(/api\/chain\?path=.*pine-lane/);
  await show(lane);
  await expect.poll(mapShown).toBe(lane);
  expect(await undo()).toBe("");
  await page.keyboard.press("Control+z");
  const seen = page.locator("#workspace");
  await expect.poll(() => seen.innerText()).not.toMatch(/Book 100|Howe Farm/);
  await arrive();
  await expect.poll(chainShown).toBe("Pine Lane");

  await show(bare);
  await expect.poll(mapShown).toBe(bare);
  await page.getByText("This map has no chain of title yet.").first().waitFor();
  expect(await page.evaluate(() => Reflect.get(window, "CorvaneNext").chainView.selected)).toBeNull();
  expect([await stored(howe), await stored(lane)]).toEqual([changed, jobOf("Pine Lane", "888")]);
});

test("deeds that are marked one after another are all saved before the next project shows", async () => {
  const arrive = await slow(/api\/chain\?path=.*howe-farm/);
  await page.evaluate(() => {
    const { chainEdit } = Reflect.get(window, "CorvaneNext");
    for (const id of ["p11", "p12", "p11"]) chainEdit.setStatus(id, "verified");
  });
  await show(lane);
  await arrive();
  await expect.poll(chainShown).toBe("Pine Lane");
  const { rev, events } = await stored(howe);
  expect([rev, ...events.map(({ status }) => status)]).toEqual([3, "verified", "verified"]); // the same mark is made once
});

test("a list or a form that was begun for one project does nothing in the next", async () => {
  const arrive = await slow(/api\/chain\/exceptions/);
  await run("edit.exceptions");
  await page.getByText("Reading the chain of title…").waitFor();
  await show(lane);
  await toldInPassing(page, "Another project was opened, so the list of exceptions was closed.");
  await arrive();
  await expect.poll(chainShown).toBe("Pine Lane");
  expect(await page.getByRole("dialog").count()).toBe(0);

  await run("edit.newLot");
  const form = page.getByRole("dialog");
  await form.getByRole("textbox").first().fill("Back lot");
  await show(howe);
  await expect.poll(chainShown).toBe("Howe Farm");
  await form.getByRole("button", { name: "Add lot" }).click();
  await page.getByText(/A different project was opened meanwhile/).waitFor();
  expect([await stored(howe), await stored(lane)]).toEqual([jobOf("Howe Farm", "100"), jobOf("Pine Lane", "888")]);
});

test("a tab that comes back shows its own project, though another one was opened beside it since", async () => {
  const beside = await browser.open(agent.address);
  await beside.evaluate((map) => Reflect.get(window, "CorvaneNext").projects.openMap(map), lane);
  await page.reload();
  await expect.poll(mapShown).toBe(howe);
});

test("a reply says nothing of another project's deeds, and counts none of them", async () => {
  let end = () => {};
  const ended = new Promise<void>((goOn) => {
    end = goOn;
  });
  agent.replies([words("Lot P1 is in Book 100, Page 2.\n\n"), ended, words("That is all.")]);
  await page.evaluate(() => Reflect.get(window, "CorvaneNext").windows.open("chat"));
  await page.locator("#chatInput").fill("Where is lot P1?");
  await page.keyboard.press("Enter");
  const reply = page.locator(".chat-log .gc-ref", { hasText: "Book 100" });
  await reply.waitFor();

  await show(lane);
  await expect.poll(chainShown).toBe("Pine Lane");
  await page.getByText("Pine Lane is open on the map. This chat stays with Merro's work on Howe Farm.").waitFor();
  expect(await reply.count()).toBe(0);
  end();
  await page.getByText("That is all.").waitFor();
  expect(await page.locator(".gc-unverified, .prog").count()).toBe(0);

  await show(howe);
  await reply.waitFor();
  expect(await page.getByText("is open on the map.").count()).toBe(0);
});

test("a project has its own chat: not a deleted one's that lay at its path, nor one from before a reload", async () => {
  const asked = page.locator("#chatLog").getByText("What of the spring?");
  await page.evaluate(() => Reflect.get(window, "CorvaneNext").windows.open("chat"));
  await page.locator("#chatInput").fill("What of the spring?");
  await page.keyboard.press("Enter");
  await asked.waitFor();
  await page.getByText("Merro is at work").waitFor({ state: "hidden" });

  await show(lane);
  await expect.poll(chainShown).toBe("Pine Lane");
  await page.evaluate(async (map) => {
    const dir = map.slice(0, map.lastIndexOf("/"));
    await Reflect.get(window, "LocalApi").api(`files?dir=${encodeURIComponent(dir)}`, { method: "DELETE" });
  }, howe);
  await run("file.new");
  await page.getByLabel("Project name").fill("Howe Farm");
  await page.getByRole("button", { name: "Create" }).click();
  await expect.poll(mapShown).toBe(howe);
  expect(await asked.count()).toBe(0);

  await page.evaluate(() => {
    const messages = [{ role: "user", text: "What of the spring?", at: Date.now() }];
    localStorage.setItem("corvane.next.chat", JSON.stringify(messages)); // asked with no project open
  });
  await page.reload();
  await expect.poll(mapShown).toBe(howe);
  await page.locator("#chatLog").waitFor();
  await page.waitForFunction(() => Reflect.get(window, "CorvaneNext").chatBar.shown);
  expect(await asked.count()).toBe(0);
});
