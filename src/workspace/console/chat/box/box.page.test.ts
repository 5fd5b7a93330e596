import "../../../../page/styles/index.css";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { AutoJob, ReplyMessage } from "../../../../agent/types";
import { type Answers, madeUpConsole } from "../../made-up-console.fixture";

const forever = () => new Promise(() => {});
const box = () => page.getByRole("textbox", { name: "Message Merro" });

/** With project A open, whose chat has a reply. */
async function withProject(answers: Answers = {}) {
  const made = madeUpConsole({ "POST chat": forever, ...answers });
  await made.map.open("A/a.deedmap");
  made.parts.store.messages.push({ role: "user", text: "Earlier", at: 1 }, reply({ content: "Yes.", elapsed: 1 }));
  return made;
}

const reply = (more: Partial<ReplyMessage>): ReplyMessage => ({ role: "merro", content: "", at: 2, ...more });
const asked = ({ sent }: ReturnType<typeof madeUpConsole>) => sent.filter(([route]) => route === "POST chat");
const texts = ({ parts }: ReturnType<typeof madeUpConsole>) =>
  parts.store.messages.map((message) => (message.role === "merro" ? "…" : message.text));

test("Enter sends what the box holds, once, and waits while a reply comes", async () => {
  const made = await withProject();
  await box().fill("Who owns lot 7?");
  await userEvent.keyboard("{Shift>}{Enter}{/Shift}And since when?{Enter}{Enter}");
  await expect.poll(() => asked(made)).toHaveLength(1);
  expect(texts(made)).toEqual(["Earlier", "…", "Who owns lot 7?\nAnd since when?", "…"]);

  await userEvent.keyboard("One more thing{Enter}");
  await expect.element(box()).toHaveValue("One more thing");
  expect(made.toasts.at(-1)).toMatch(/^Merro is still replying/);
  await page.getByRole("button", { name: "Stop", exact: true }).click();
  await expect.poll(() => made.parts.asking.live).toBeNull();
  expect(made.parts.store.messages.at(-1)).toMatchObject({ stopped: true });
  await expect.element(box()).toHaveValue("One more thing");
});

test("the second press of a double click stops nothing, however late the page hears of it", async () => {
  const { parts, chat } = await withProject();
  onTestFinished(() => void vi.restoreAllMocks());
  const sent = performance.now();
  const clock = vi.spyOn(performance, "now").mockReturnValue(sent);
  const pressed = vi.spyOn(Event.prototype, "timeStamp", "get").mockReturnValue(sent);
  await box().fill("Who owns lot 7?");
  chat.send.click();
  await expect.poll(() => parts.asking.live).not.toBeNull();
  const { signal } = parts.asking.live!.ctrl;
  clock.mockReturnValue(sent + 9000);
  parts.asking.showSend();
  pressed.mockReturnValue(sent + 200);
  chat.send.click();
  expect([chat.send.dataset.mode, signal.aborted]).toEqual(["stop", false]);
  pressed.mockReturnValue(sent + 3000);
  chat.send.click();
  expect(signal.aborted).toBe(true);
});

test("a long message and many files leave Send in sight, however low the window", async () => {
  const { parts, chat } = await withProject();
  chat.el.style.height = "120px";
  parts.form.pending = Array.from({ length: 20 }, (_, n) => new File(["A deed"], `Deed ${n}.txt`));
  parts.form.renderFiles();
  await box().fill("One more line\n".repeat(20));
  const [window, send, files] = [chat.el, chat.send, chat.files].map((element) => element.getBoundingClientRect());
  expect(send!.bottom).toBeLessThan(window!.bottom);
  expect(files!.bottom).toBeLessThan(send!.top);
});

test("words and files that weren't sent stand before what was written since", async () => {
  const { parts } = await withProject();
  await box().fill("Since then");
  parts.form.pending = [new File(["2"], "second.pdf")];
  parts.form.giveBack("At first", [new File(["1"], "first.pdf")]);
  await expect.element(box()).toHaveValue("At first\nSince then");
  await page.getByRole("button", { name: "Remove second.pdf" }).click();
  expect(parts.form.pending.map(({ name }) => name)).toEqual(["first.pdf"]);
});

test("a copy that is too old for its server keeps the words", async () => {
  const made = await withProject();
  made.host.connection.level.old = true;
  await box().fill("Who owns lot 7?");
  await userEvent.keyboard("{Enter}");
  expect(made.toasts).toEqual(["Reload Corvane to work with Merro"]);
  await expect.element(box()).toHaveValue("Who owns lot 7?");
  expect(texts(made)).toHaveLength(2);
});

test("with another project open beside a job's chat, the message says which it is about", async () => {
  const made = await withProject({ "POST upload": () => ({ name: "plan.pdf", size: 1, path: "/up/plan.pdf" }) });
  const { parts, map } = made;
  parts.asking.live = { msg: reply({ streaming: true }), ctrl: new AbortController() };
  await map.open("B/b.deedmap");
  parts.asking.live = null;
  parts.following.followProjectChat("end");
  expect(texts(made).at(-1)).toBe("B/b.deedmap is open on the map. This chat stays with Merro's job on A.");

  await box().fill("Is it whole?");
  parts.form.pending = [new File(["1"], "plan.pdf")];
  await userEvent.keyboard("{Enter}");
  await page.getByRole("dialog").getByRole("button", { name: "Cancel" }).click();
  await expect.element(box()).toHaveValue("Is it whole?");

  await box().click();
  await userEvent.keyboard("{Enter}");
  await page.getByRole("dialog").getByRole("button", { name: "B/b.deedmap" }).click();
  await expect.poll(() => asked(made)).toHaveLength(1);
  expect(parts.store.chatAt).toBe("B/b.deedmap");
  expect(parts.store.messages).toMatchObject([{ text: "Is it whole?", files: ["plan.pdf"] }, { role: "merro" }]);
  expect(parts.store.readChat("A/a.deedmap").map(({ role }) => role)).toEqual(["user", "merro"]);
});

test("Clear lets an open job go, and stops any other reply", async () => {
  const { parts, toasts, chat } = await withProject();
  const job: AutoJob = { id: "j1", status: "working", n: 0, turns: 1 };
  for (const live of [reply({ streaming: true, job }), reply({ streaming: true })]) {
    const { signal } = (parts.asking.live = { msg: live, ctrl: new AbortController() }).ctrl;
    chat.clear.click();
    expect(signal.reason === "leave").toBe(!!live.job);
    expect(parts.store.messages).toEqual([]);
  }
  expect(toasts).toEqual([expect.stringMatching(/^Merro carries on with this job/)]);
});

test("a message of files alone isn't sent when none of them could be", async () => {
  const made = await withProject();
  made.parts.form.pending = [new File(["1"], "plan.pdf")];
  await box().click();
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => made.parts.asking.live).toBeNull();
  expect(made.parts.store.messages.at(-1)).toMatchObject({ error: "plan.pdf wasn't sent: HTTP 404" });
  expect(asked(made)).toEqual([]);
});

test("nothing goes to a project that was opened after the press", async () => {
  let answer = (_: unknown) => {};
  const health = new Promise((resolve) => (answer = resolve));
  const made = await withProject({ "GET health": () => health });
  await box().fill("Is it whole?");
  await userEvent.keyboard("{Enter}");
  const task = made.parts.project.sendTagIn("Research lot 7");
  await made.map.open("B/b.deedmap");
  answer({ ok: true });
  expect(await task).toBe(false);
  const refused = expect.stringContaining("nothing was sent");
  await expect.poll(() => made.toasts).toEqual([refused, refused]);
  await expect.element(box()).toHaveValue("Is it whole?");
  expect(asked(made)).toEqual([]);
});
