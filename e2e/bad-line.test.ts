import type { Page } from "playwright-core";
import { type ExpectStatic, test } from "vitest";
import { Answer, done, type FakeAgent, turn, waits, words } from "./fake-agent";
import { agentServer, ownBrowser } from "./places";

// A message's answer can get lost on the way, for a night or for good. Nothing is paid twice, nothing runs on that was
// stopped, and nobody reads what isn't so.

interface Situation {
  agent: FakeAgent;
  page: Page;
  /** The same project in another tab. */
  another(): Promise<Page>;
  expect: ExpectStatic;
}

const QUESTION = "Who owns Lot 14?";
const NIGHT_MS = 14 * 60 * 60 * 1000;
const never = new Promise<void>(() => {});

const SITUATIONS: Record<string, (situation: Situation) => Promise<unknown>> = {
  "an answer that was lost comes after a night without a server": async ({ agent, page, expect }) => {
    agent.replies([words("Nora Quist.")]);
    agent.fails("POST chat", "gateway");
    await ask(page);
    await expect.poll(() => agent.turns.all.size).toBe(1);
    agent.away = true;
    await pass(page, 12_000);
    await expect.poll(() => chat(page)).toContain("The connection dropped");
    await page.clock.fastForward(NIGHT_MS);
    agent.away = false;
    await expect.poll(() => chat(page)).toContain("Nora Quist.");
    expect(agent.turns.all.size).toBe(1);
  },

  "an answer to a job that is gone is a plain question, whose line may break too": async ({ agent, page, expect }) => {
    agent.works(turn(1), waits({ say: "Which lot?" }));
    await ask(page, { auto: true });
    await expect.poll(() => chat(page)).toContain("Which lot?");
    await page.locator("#chatAuto").click();
    agent.jobs.all.clear();
    agent.replies([words("Nora Quist.")]);
    agent.fails("POST chat", "gateway");
    await ask(page, { text: "The northern one." });
    await expect.poll(() => chat(page)).toContain("Nora Quist.");
  },

  "a stop is sent until the server has taken it": async ({ agent, page, expect }) => {
    agent.replies([words("Nora"), never]);
    for (const trouble of [new Answer(502, null), new Answer(429, {}), "drop"] as const)
      agent.fails("POST chat/stop", trouble);
    await ask(page);
    await expect.poll(() => chat(page)).toContain("Nora");
    await stop(page);
    await expect.poll(() => pass(page).then(() => agent.turns.record("t1")?.ended)).toBe("stopped");
  },

  "questions that were stopped hold no connection": async ({ agent, page, expect }) => {
    for (let asked = 1; asked <= 7; asked++) {
      agent.replies([never], { silent: never });
      await ask(page);
      await expect.poll(() => agent.turns.all.size).toBe(asked); // a browser has six for a server
      await stop(page);
      await pass(page);
    }
  },

  "Auto turned off while a job starts stays off": async ({ agent, page, expect }) => {
    agent.works(turn(1), words("At work."), never);
    agent.fails("POST jobs", "never");
    await ask(page, { auto: true });
    await expect.poll(() => agent.jobs.all.size).toBe(1);
    await page.locator("#chatAuto").click();
    await page.reload();
    await expect.poll(() => chat(page)).toContain("At work.");
    await expect.poll(() => agent.jobs.all.get("j1")?.record.auto_off).toBe(true);
    await expect.poll(() => page.locator("#chatAuto").getAttribute("aria-checked")).toBe("false");
  },

  "a job that began beside one's own is a colleague's": async ({ agent, page, expect }) => {
    agent.works(turn(1), words("At work."), never);
    agent.works(turn(1), never);
    agent.fails("POST jobs", 1500);
    await ask(page, { auto: true });
    await expect.poll(() => agent.jobs.all.size).toBe(1);
    agent.jobs.start({ title: "Theirs", project: agent.jobs.list()[0]!.project ?? {}, auto: true });
    await expect.poll(() => chat(page)).toContain("At work.");
    await pass(page, 16_000);
    expect(await page.locator(".chat-strip").allInnerTexts()).not.toContainEqual(expect.stringContaining("job"));
  },

  "a server that forgot the message, and has its job, doesn't have it sent again": async ({ agent, page, expect }) => {
    agent.works(turn(1), never);
    agent.fails("POST jobs", "gateway");
    agent.fails("GET chat/turn", "gateway");
    await ask(page, { auto: true });
    await expect.poll(() => agent.jobs.all.size).toBe(1);
    agent.runs.forget();
    await pass(page, 80_000);
    await expect.poll(() => chat(page)).toContain("it isn't known whether Merro got this");
  },

  "another tab says nothing of a message that still asks its owner": async ({ agent, page, another, expect }) => {
    agent.works(turn(1), waits({ say: "Which lot?" }));
    await ask(page, { auto: true });
    await expect.poll(() => chat(page)).toContain("Which lot?");
    const other = await another();
    await expect.poll(() => chat(other)).toContain("Which lot?");
    agent.fails("POST job/reply", new Answer(409, { error: "It takes 3 steps more.", needs_steps: 3 }));
    await ask(page, { text: "The northern one." });
    await page.getByText("It takes 3 steps more.").waitFor();
    await pass(other, 70_000);
    expect([await chat(other), await other.locator("#chatInput").inputValue()]).toEqual([
      expect.not.stringContaining("didn't reach"),
      "",
    ]);
    agent.works(turn(2), done("Nora Quist owns it."));
    await page.getByRole("button", { name: "Carry On", exact: true }).click();
    for (const tab of [page, other]) await expect.poll(() => chat(tab)).toContain("Nora Quist owns it.");
    expect(agent.jobs.all.get("j1")?.told).toHaveLength(2);
  },

  "a chat that is cleared in another tab is gone in both, and its reply stopped": async (situation) => {
    const { agent, page, another, expect } = situation;
    agent.replies([words("Nora"), never]);
    await ask(page);
    const other = await another();
    await expect.poll(() => chat(other)).toContain("Merro is still replying.");
    await other.locator("#chatClear").click();
    await expect.poll(() => agent.turns.record("t1")?.ended).toBe("stopped");
    for (const tab of [page, other]) expect(await pass(tab, 16_000).then(() => chat(tab))).not.toContain(QUESTION);
  },
};

test.for(Object.entries(SITUATIONS))("%s", async ([, run], { expect }) => {
  const [agent, browser] = await Promise.all([agentServer(), ownBrowser()]);
  const another = async () => {
    const page = await browser.open(agent.address);
    await page.clock.install();
    await page.evaluate(() => Reflect.get(window, "CorvaneNext").windows.open("chat"));
    return page;
  };
  await run({ agent, page: await another(), another, expect });
  await browser.discard();
  await agent.close();
});

async function ask(page: Page, { text = QUESTION, auto = false } = {}): Promise<void> {
  if (auto) await page.locator("#chatAuto").click();
  await page.locator("#chatInput").fill(text);
  await page.keyboard.press("Enter");
}

/** A message just sent has a button of its own for it, and later Send's is the one. */
const stop = (page: Page) =>
  page
    .getByRole("button", { name: /^Stop( Merro)?$/ })
    .first()
    .click();

/** The page's clock goes ahead by looks, each with a moment for its answer, which may be another tab's. */
async function pass(page: Page, ms = 4000): Promise<void> {
  const tabs = page.context().pages();
  for (let passed = 0; passed < ms; passed += 4000) {
    await page.waitForTimeout(100);
    for (const tab of [...tabs, ...tabs]) await tab.evaluate(() => {}); // on a busy machine the moment is theirs
    await page.clock.fastForward(4000);
  }
}

async function chat(page: Page): Promise<string> {
  await pass(page, 1);
  return page.locator("#chatLog").innerText();
}
