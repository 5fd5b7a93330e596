import { afterEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { CorvaneReport as report } from ".";
import { ago } from "./words";

afterEach(() => {
  for (const back of document.querySelectorAll<HTMLElement & { corvaneClose(): void }>(".dlg-back"))
    back.corvaneClose();
});

const last = () => report.lines().at(-1);

test("the log keeps its last 300 lines, each 2000 letters at most", () => {
  for (let count = 0; count <= 300; count++) report.note("info", `line ${count}`);
  expect([report.lines().length, report.lines()[0]?.text]).toEqual([300, "line 1"]);
  report.note("error", "x".repeat(2500));
  expect(last()).toMatchObject({ level: "error", text: "x".repeat(2000) });
});

test("the log hears the console and what nobody caught, and never breaks the page", () => {
  console.warn("Layer", { id: 7 });
  expect(last()).toMatchObject({ level: "warn", text: 'Layer {"id":7}' });
  const round: Record<string, unknown> = {};
  round.self = round;
  console.error(round, Object.create(null));
  expect(last()?.text).toBe("[object Object] {}");
  console.error(new TypeError("No lot"));
  expect(last()?.text).toMatch(/^TypeError: No lot\n +at /);
  window.dispatchEvent(new ErrorEvent("error", { message: "Boom", filename: "http://x/a/b.js?v=1", lineno: 3 }));
  expect(last()?.text).toBe("Boom (b.js:3)");
});

test("a report sends the words and the log, and keeps the words when that fails", async () => {
  const sent: { what: string; client: { log: unknown[]; via?: string }; project: unknown }[] = [];
  let fail = true;
  const apiJSON = async (_: string, options?: { json?: unknown }) => {
    if (!options) return { thinking: false, reports: [{ made_at: Date.now() / 1000 - 90, state: "held" }] };
    if (fail) throw new Error("The server is asleep.");
    sent.push(options.json as (typeof sent)[number]);
    return { sender: { present: true } };
  };
  const dialog = await report.open({
    api: { apiJSON },
    bug: true,
    context: () => ({ title: "Howe", project: { chain: "h.chain" } }),
  });
  await expect.poll(() => dialog.body.textContent).toContain("Your last report, 2 minutes ago, is held");
  expect([...dialog.body.querySelectorAll("li")]).toHaveLength(4);
  const box = page.getByRole("textbox", { name: "What went wrong?" });
  await box.fill("  ");
  await userEvent.keyboard("{Control>}{Enter}{/Control}");
  expect(dialog.foot.textContent).toContain("Say what went wrong first.");
  await box.fill(" It stopped ");
  await page.getByRole("checkbox", { name: "Include the open project (Howe)" }).click();
  const send = page.getByRole("button", { name: "Send", exact: true });
  await send.click();
  await expect.poll(() => dialog.foot.textContent).toContain("The server is asleep.");
  fail = false;
  await send.click();
  await expect.poll(() => dialog.body.textContent).toContain("on its way to the Corvane team.");
  expect(sent).toMatchObject([
    {
      what: "It stopped",
      client: { via: "bug-button" },
      include_project: true,
      project: { map: "", chain: "h.chain" },
    },
  ]);
  expect(document.activeElement?.textContent).toBe("Close");
});

test.each([
  [-5, "just now"],
  [30, "just now"],
  [90, "2 minutes ago"],
  [150 * 60, "3 hours ago"],
  [48 * 3600, "48 hours ago"],
])("%i seconds: %s", (seconds, words) => expect(ago(seconds)).toBe(words));
