import type { Page } from "playwright-core";
import { describe, test } from "vitest";
import { type Beat, type FakeAgent, step, words } from "./fake-agent";
import { agentServer, ownBrowser } from "./places";

const QUESTION = "Who owns lot 14?";
const REPLY = ["The newest deed of Lot 14 ", "names Nora Quist."] as const;

/** How far a reply has come, and what the page shows by then. It goes on once `wait` lets it. */
const STAGES: Record<string, [shown: string, beats: (wait: Promise<void>) => Beat[]]> = {
  "before its first word": ["Searching", (wait) => [step("s1", "search", "Searching"), wait, ...REPLY.map(words)]],
  "in the middle": ["The newest deed", (wait) => [words(REPLY[0]), wait, words(REPLY[1])]],
  "at its last word": [REPLY[1], (wait) => [...REPLY.map(words), wait]],
};

/** What can happen meanwhile. `other` is another project. */
const FAULTS: Record<string, (agent: FakeAgent, page: Page, other: string) => Promise<unknown>> = {
  "the page is reloaded": (_, page) => page.reload(),
  "the line breaks": async ({ turns }) => turns.cut(),
  "the server goes away and comes back": async (agent, page) => {
    agent.away = true;
    agent.turns.cut();
    await soon(page, 5000);
    agent.away = false;
  },
  "another project is opened": (_, page, other) => openMap(page, other),
};

describe("a reply comes whole and once, whatever happens", () => {
  test.concurrent.for(Object.entries(STAGES))("%s", async ([, [shown, beats]], { expect }) => {
    const [agent, browser] = await Promise.all([agentServer(), ownBrowser()]);
    const page = await browser.open(agent.address);
    await page.clock.install();
    const other = await newProject(agent, "Another");
    for (const [message, happens] of Object.entries(FAULTS)) {
      const map = await newProject(agent, message);
      await openMap(page, map);
      const { open, opened } = gate();
      agent.replies(beats(opened));
      const turns = agent.turns.all.size;
      await ask(page, QUESTION);
      await expect.poll(() => soon(page).then(() => agent.turns.all.size)).toBe(turns + 1);
      await page.locator("#chatLog").getByText(shown).waitFor();

      await happens(agent, page, other);
      open();
      const whole = [QUESTION, expect.stringContaining(REPLY.join(""))];
      await expect.poll(() => chat(page), { message }).toEqual(whole);
      await expect.poll(() => logged(agent, page, map), { message }).toEqual([QUESTION, REPLY.join("")]);
      await openMap(page, other);
      await openMap(page, map);
      await expect.poll(() => chat(page), { message }).toEqual(whole);
      const sent = agent.sent("POST chat").filter(({ json }) => json.project.map === map);
      expect(sent, message).toHaveLength(1);
    }
    await browser.discard();
    await agent.close();
  });
});

/** The conversation as the owner reads it, without the console's own notes. */
async function chat(page: Page): Promise<string[]> {
  await soon(page);
  return page.locator("#chatLog .chat-msg:is(.user, .merro)").allInnerTexts();
}

async function logged(agent: FakeAgent, page: Page, map: string): Promise<string[]> {
  await soon(page);
  return agent.log.lines(map).map(({ text }) => text);
}

/** The page's clock goes ahead: whatever waits for its next look, looks. */
const soon = (page: Page, ms = 1000): Promise<void> => page.clock.fastForward(ms);

async function ask(page: Page, text: string): Promise<void> {
  const box = page.getByRole("textbox", { name: "Message Merro" });
  if (!(await box.isVisible())) await page.keyboard.press("/");
  await box.fill(text);
  await box.press("Enter");
}

const openMap = (page: Page, map: string) =>
  page.evaluate((path) => Reflect.get(window, "CorvaneNext").deedmap.open(path), map);

async function newProject({ address }: FakeAgent, title: string): Promise<string> {
  const headers = { "Content-Type": "application/json", "X-Corvane-App": "1" };
  const chain = { chain: "0.1", title, rev: 0, lines: [], events: [], revisions: [] };
  const body = JSON.stringify({ title, chain });
  return (await (await fetch(`${address}api/projects`, { method: "POST", headers, body })).json()).map;
}

/** Something that a test lets happen when it wants to. */
function gate() {
  let open = () => {};
  const opened = new Promise<void>((now) => {
    open = now;
  });
  return { open, opened };
}
