import type { Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { type FakeAgent, step, words } from "./fake-agent";
import { type EVERY_STATE, fillWithEveryState } from "./fake-agent/source-states";
import { barriers, LOOKS, wear } from "./looks";
import { agentServer, ownBrowser } from "./places";

let agent: FakeAgent;
let browser: Awaited<ReturnType<typeof ownBrowser>>;
let page: Page;

beforeAll(async () => {
  [agent, browser] = await Promise.all([agentServer(), ownBrowser()]);
  page = await browser.open(agent.address);
});

afterAll(async () => {
  await browser.discard();
  await agent.close();
});

/** The Sources window, at a section or at the list as it is now. */
const open = (section = "all") =>
  page.evaluate((name) => Reflect.get(window, "CorvaneNext").commands.run("merro.sources", name), section);
const press = (name: string | RegExp) => page.getByRole("button", { name, exact: true }).click();
const says = (text: string | RegExp) => page.locator(".ui-main").getByText(text).first().waitFor();
const choose = (label: string, value: string) =>
  page.locator(".src-places").getByRole("combobox", { name: label }).selectOption(value);

/** Each kind's section and its Add button; the first two can be found by where the land is. */
const KINDS: [kind: string, add: string | null][] = [
  ["registry", null],
  ["tax_map", null],
  ["plans", "Add Plan Registry"],
  ["probate", "Add Probate Registry"],
  ["assessor", "Add Assessor's Site"],
  ["gis", "Add GIS Site"],
  ["other", "Add Source"],
];

describe("a source of each kind, from its first mention to the last", () => {
  test.for(KINDS)("%s", async ([kind, add]) => {
    let learned = () => {};
    const learning = new Promise<void>((end) => {
      learned = end;
    });
    agent.replies([step("s1", "read", "Reading the search page"), learning, words("I know it now.")]);
    await (add ? addByHand(kind, add) : teachFound(kind));

    await says(/^Merro is learning it · started/);
    await says("Reading the search page");
    learned();
    if (kind === "registry") {
      agent.replies([1000, words("It is the same deed.")]);
      await press("Right Deed");
      await says(/^A fresh Merro is running the blind test/);
    }
    await says(/^Ready\. Merro uses this playbook/);

    const { id, name } = agent.sources.all.values().next().value!;
    agent.sources.shown(id, { state: "learned" });
    agent.sources.used(id, true);
    await open(kind);
    await says(/found the same .*, by Corvane's own check/);
    await says(/, worked\.$/);
    await page.getByRole("switch", { name: `Let Merro Turn Pages on ${name}` }).click();
    await says(/Let Merro Turn Pages: on\./);
    await press("Forget");
    await page.locator(".dlg").last().getByRole("button", { name: "Forget" }).click();
    await says("None yet.");
    expect(agent.sources.all.size).toBe(0);
  });
});

async function teachFound(kind: string): Promise<void> {
  await open("find");
  await choose("State", "XB");
  await choose("County", "91003");
  const card = page.getByRole("region", { name: kind === "registry" ? "Registry of deeds" : "Tax maps" });
  await card.getByRole("button", { name: "Teach Merro" }).click();
  await press("Allow and Start");
}

async function addByHand(kind: string, add: string): Promise<void> {
  await open(kind);
  await press(add);
  await page.getByRole("textbox", { name: "Name", exact: true }).fill(`Ashby ${kind}`);
  await page.getByRole("textbox", { name: "Web address" }).fill("https://records.ashby.example/");
  await press("Next");
  await press("Allow Websites");
  await press("Start Learning");
}

/** At each state: the step that is current, and what the page offers beside Change, Forget and the way back. */
const OFFERS: Record<keyof typeof EVERY_STATE, [step: number | null, offers: string[]]> = {
  directions: [2, ["Add", "Allow Websites"]],
  learning: [3, ["Add Account", "Start Learning"]],
  check: [4, ["Learn Again", "Open Deed", "Wrong Deed…", "Right Deed"]],
  blind: [5, ["Learn Again", "Open Deed", "Run Blind Test"]],
  "blind failed": [5, ["Learn Again", "Open Deed", "Fix Playbook", "Run Again"]],
  ready: [null, ["Learn Again", "Open Deed", "Run Again"]],
  "ready with notes": [null, ["Accept", "Save Year", "Update Playbook", "Learn Again", "Run Again"]],
  blocked: [3, ["Allow Website", "Save Account", "Try Again"]],
  using: [3, ["Check Again", "Learn Again"]],
  "being learned": [3, ["Start Learning"]],
  learned: [null, ["Learn Again"]],
  "learned by its word": [null, ["Learn Again"]],
  "failed to learn": [3, ["Start Learning"]],
  "with an account": [null, ["Learn Again"]],
};

test("in every state a source offers what can be done next, in every look", async () => {
  fillWithEveryState(agent.sources);
  await open();
  const seen: typeof OFFERS = {};
  for (const [i, { id, name }] of [...agent.sources.all.values()].entries()) {
    const [, mode, look] = LOOKS[i % LOOKS.length]!;
    await wear(page, look, mode);
    await page.locator(`[data-row="${id}"]`).getByRole("button", { name: "Open" }).click();
    await page.locator(".src-steps").waitFor();
    seen[name.toLowerCase()] = await page.locator(".src-page").evaluate((element) => {
      const names = [...element.querySelectorAll("button")].filter((one) => one.checkVisibility());
      const current = element.querySelector<HTMLElement>("[aria-current]")?.dataset.step;
      const words = names.map(({ textContent }) => textContent).filter((text) => !/^(Change|Forget|‹.*)$/.test(text));
      return [current ? Number(current) : null, words];
    });
    expect(await barriers(page, ".dlg"), name).toEqual([]);
    await press(/^‹/);
  }
  expect(seen).toEqual(OFFERS);
  // The server has no speech reader, which the page asks for.
  expect(browser.trouble.filter((line) => !line.startsWith("Failed to load resource"))).toEqual([]);
});
