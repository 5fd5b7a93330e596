import { beforeEach, expect, test, vi } from "vitest";
import { MerroChat } from "../../../../agent/replies";
import type { ReplyMessage } from "../../../../agent/types";
import { madeUpConsole } from "../../made-up-console.fixture";
import { jobOf } from "../../stand-ins.fixture";

let made: ReturnType<typeof madeUpConsole>;
let reply: ReplyMessage;

const log = () => made.chat.log;
const frame = () => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));

/** More words of the reply, drawn. */
async function write(words: string): Promise<void> {
  reply.content = words;
  made.parts.log.queueLive();
  await frame();
}

function select(words: string, back = false): void {
  const texts = document.createTreeWalker(log(), NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const node = texts.currentNode as Text;
    const from = node.data.indexOf(words);
    if (from < 0) continue;
    const [start, end] = back ? [from + words.length, from] : [from, from + words.length];
    document.getSelection()!.setBaseAndExtent(node, start, node, end);
    return;
  }
  throw new Error(`"${words}" isn't in the log`);
}

beforeEach(() => {
  // Each line of a reply is a paragraph, and one that begins with "+" a fold.
  vi.spyOn(MerroChat, "replyHTML").mockImplementation(({ content }) =>
    content
      .split("\n")
      .map((line) => (line[0] === "+" ? `<details><summary>Steps</summary>${line}</details>` : `<p>${line}</p>`))
      .join(""),
  );
  made = madeUpConsole();
  Object.assign(made.chat.log.style, { flex: "none", height: "200px", overflow: "auto" });
  const { store, asking, log } = made.parts;
  reply = { role: "merro", content: "", at: 1, streaming: true };
  store.messages.push({ role: "user", text: "Who owns lot 7?", at: 1 }, reply);
  asking.live = { msg: reply, ctrl: new AbortController() };
  log.renderChat();
});

test("what a job asks is in sight at the log's end, under all that it found and what was answered before", () => {
  const { store, asking, log: chat } = made.parts;
  const found = Array.from({ length: 20 }, (_, n) => ({
    kind: "filed" as const,
    id: `d${n}`,
    text: `Deed ${n}`,
    at: 1,
  }));
  const last = { title: "", has: true, events: {}, lines: 0 };
  Object.assign(reply, {
    streaming: false,
    job: jobOf({ status: "waiting", say: "Merro asks: Is this the deed?" }),
    prog: { last, found },
  });
  store.messages.push({ role: "note", text: "You answered: The north one", at: 3, replyAt: reply.at });
  asking.live = null;
  chat.renderChat();
  expect(log().textContent).toMatch(
    /Waiting for you: 20 deeds filed(?!.*nothing left).*The north one.*Is this the deed/s,
  );
  const line = log().querySelector(".job-line")!.getBoundingClientRect();
  expect(line.bottom).toBeLessThanOrEqual(log().getBoundingClientRect().bottom);
});

test("words stay selected while the agent writes on, as long as they stand where they stood", async () => {
  await write("Lot 7 is Nora Quist's.");
  select("Nora Quist", true);
  await write("Lot 7 is Nora Quist's.\nShe had it of Howe.");
  await write("Lot 7 is Nora Quist's now.\nShe had it of Howe.");
  await write("+ a step\nLot 7 is Nora Quist's now.\nShe had it of Howe."); // as it ends
  const selection = document.getSelection()!;
  expect(selection.toString()).toBe("Nora Quist");
  expect(selection.anchorOffset).toBeGreaterThan(selection.focusOffset);
  await write("Today lot 7 is Nora Quist's.");
  expect(selection.toString()).toBe("");
});

test("what a new drawing has as the last one had isn't touched", async () => {
  await write("First.\n+ a step\nSecond");
  const [first, fold, second] = log().lastElementChild!.children;
  (fold as HTMLDetailsElement).open = true;
  await write("First.\n+ a step\nSecond line.\nThird.");
  const now = log().lastElementChild!.children;
  expect([now[0], now[1], now.length]).toEqual([first, fold, 4]);
  expect(second!.isConnected).toBe(false);
  await write("First.\n+ a step, and another\nSecond line.\nThird.");
  expect((now[1] as HTMLDetailsElement).open).toBe(true);
  expect(log().lastElementChild!.textContent).toBe("First.Steps+ a step, and anotherSecond line.Third.");
});

test("a fold that the reader opened stays open when the whole chat is drawn again, and no other", async () => {
  await write("+ a step");
  const folds = () => [...log().querySelectorAll("details")];
  folds()[0]!.querySelector("summary")!.click();
  await frame();
  for (const _ of [1, 2]) made.parts.log.renderChat();
  expect(folds().map(({ open }) => open)).toEqual([true]);
  folds()[0]!.open = false;
  reply.content = "+ a step\n+ another";
  made.parts.log.renderChat();
  folds()[1]!.open = true; // as the settings had it
  made.parts.log.renderChat();
  expect(folds().map(({ open }) => open)).toEqual([false, false]);
});

test("while the pointer is held down in the log the reply waits", async () => {
  await write("One.");
  log().dispatchEvent(new PointerEvent("pointerdown", { button: 0, bubbles: true }));
  await write("One. Two.");
  expect(log().textContent).not.toContain("Two.");
  document.dispatchEvent(new PointerEvent("pointerup"));
  await expect.poll(() => log().textContent).toContain("Two.");
});

test("the log follows the reply's end only for a reader who is there", async () => {
  const lines = (count: number) => Array.from({ length: count }, (_, n) => `Line ${n}`).join("\n");
  await write(lines(60));
  const end = () => log().scrollHeight - log().clientHeight;
  expect(log().scrollTop).toBeCloseTo(end(), 0);
  log().scrollTop = end() - 100;
  await frame(); // a hand's scrolling is told with the frame that shows it
  const place = log().scrollTop;
  await write(lines(80));
  expect(log().scrollTop).toBe(place);
});

test("a reply's end leaves the reader where they are, and their next message takes them to its end", async () => {
  const { store, log: drawn } = made.parts;
  const end = () => log().scrollHeight - log().clientHeight;
  await write("Lot 7\n".repeat(60));
  log().scrollTop = 100;
  await frame();
  reply.streaming = false;
  drawn.renderNews();
  expect(log().scrollTop).toBe(100);
  store.messages.push({ role: "user", text: "And lot 8?", at: 2 });
  drawn.renderNews();
  expect(log().scrollTop).toBeCloseTo(end(), 0);
});

test("whoever is at the log's end stays there when it gets lower, and whoever went back isn't taken there", async () => {
  const end = () => log().scrollHeight - log().clientHeight;
  await write("Lot 7\n".repeat(40));
  const { ariaBusy, ariaLive } = log().lastElementChild!;
  expect([ariaBusy, ariaLive]).toEqual(["true", "off"]); // a screen reader waits for the whole of it
  log().style.height = "90px"; // the working card, or a strip, takes the rest
  await frame();
  expect(log().scrollTop).toBeCloseTo(end(), 0);
  log().scrollTop = 200;
  await frame();
  log().style.height = "60px";
  made.parts.log.follow();
  await frame();
  expect(log().scrollTop).toBe(200);
});

test("a reply that can't be drawn shows its words, and the others still show", async () => {
  vi.mocked(MerroChat.replyHTML).mockImplementationOnce(() => {
    throw new Error("no");
  });
  reply.content = "<b>Plain</b>";
  made.parts.store.messages.push({ role: "note", text: "A note", at: 2 });
  made.parts.log.renderChat();
  expect([...log().children].map(({ textContent }) => textContent)).toEqual([
    "Who owns lot 7?",
    "<b>Plain</b>",
    "A note",
  ]);
});

test("a reply that goes on while the chat is hidden is read on from its end, unless the reader had gone back", async () => {
  const fromEnd = () => log().scrollHeight - log().scrollTop - log().clientHeight;
  const hide = async (on: boolean) => {
    log().style.display = on ? "none" : "block";
    await frame();
  };
  const lines = (count: number) => "Lot 7\n".repeat(count);
  await write(lines(20));
  await hide(true);
  await write(lines(40));
  await hide(false);
  expect(fromEnd()).toBeLessThan(2);
  log().scrollTop = 30;
  await frame();
  await hide(true);
  await write(lines(60));
  await hide(false);
  expect(log().scrollTop).toBe(30);
});

test("a reply's end puts nothing else into the log than that reply", async () => {
  const { store, log: drawn } = made.parts;
  await write("Lot 7 is Nora Quist's.\n+ a step");
  const [question, coming] = log().children;
  reply.streaming = false;
  drawn.renderNews();
  const [, whole] = log().children;
  whole!.querySelector("details")!.open = true;
  store.messages.push({ role: "user", text: "And lot 8?", at: 2 });
  drawn.renderNews();
  drawn.redrawWhere(() => true);
  expect([...log().children].slice(0, 2)).toEqual([question, whole]);
  expect([whole === coming, log().children.length]).toEqual([false, 3]);
});
