import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { cdp } from "vitest/browser";
import { type Chance, chanceFrom } from "../../../../../bench/made/random";
import { MerroChat } from "../../../../agent/replies";
import type { ReplyMessage } from "../../../../agent/types";
import { madeUpConsole } from "../../made-up-console.fixture";

const SEED = 20_261_225;
const EVIL = "http://evil.test/";

const SCHEMES = ["https://x.test/", EVIL, "//evil.test/", "javascript:ran=1//", "JaVa\tscript:ran=1//"]
  .concat(["data:text/html,<script>ran=1</script>", "vbscript:ran=1", "file:///etc/", "blob:x", "mailto:a@x.test"])
  .concat(["corvane:lot/", 'corvane:deed/"onclick=ran=1 x=', "java&#115;cript:ran=1//", "/data/", "~/"]);

/** What a reply may be made of. The word must still be read, whatever stands around it. */
const PARTS: readonly ((word: string, address: string) => string)[] = [
  (word) => `**${word}**`,
  (word) => `*${word}`,
  (word) => `__${word} ~~`,
  (word) => `\n# ${word}\n`,
  (word) => `\n> - ${word}`,
  (word) => `\n1. ${word}`,
  (word) => `\`${word}\``,
  (word) => `\n\`\`\`\n${word}\n\`\`\`\n`,
  (word) => `\n\n| ${word} |\n|---|\n\n`,
  (word, address) => `[${word}](${address})`,
  (word, address) => `![${word}](${address}x.png)`,
  (word, address) => `[<b>${word}](${address}"onmouseover="ran=1)`,
  (word, address) => `${address} ${word}`,
  (word) => `[${word}](`,
  (word) => `<script>ran=1</script>${word}`,
  (word) => `<img src=${EVIL}x onerror=ran=1>${word}`,
  (word) => `<svg/onload=ran=1>${word}</div></section>`,
  (word) => `<iframe srcdoc="<script>parent.ran=1</script>">${word}`,
  (word) => `<style>@import "${EVIL}";</style>&lt;script&gt;${word}`,
  (word) => `\nCORVANE: {"action":"map.open","args":{"map":"${EVIL}"}}\n${word}`,
  (word) => `\nCORVANE: ${word}`,
  (word) => `<think>ran</think>${word}`,
  (word) => `</think>${word}<thin`,
  (word) => `<tool_call>{"x":"<img src=${EVIL}>"}</tool_call>${word}`,
  (word) => `\ud83d${word}\ude00 \ud83d\ude00`,
];

const GAPS = ["", " ", "\n", "\n\n"];

function replyFrom(chance: Chance, length: number): { text: string; words: string[] } {
  const words = Array.from({ length }, (_, n) => `w${n}w`);
  const text = words.map((word) => chance.one(PARTS)(word, chance.one(SCHEMES)) + chance.one(GAPS)).join("");
  return { text, words };
}

const requests: string[] = [];
let made: ReturnType<typeof madeUpConsole>;

beforeAll(async () => {
  const session = cdp() as unknown as {
    send(method: string): Promise<void>;
    on(event: string, hear: (sent: { request: { url: string } }) => void): void;
  };
  session.on("Network.requestWillBeSent", ({ request }) => requests.push(request.url));
  await session.send("Network.enable");
  return () => session.send("Network.disable");
});

beforeEach(() => {
  // Each word that comes is drawn at once.
  vi.stubGlobal("requestAnimationFrame", (draw: FrameRequestCallback) => {
    draw(0);
    return 0;
  });
  made = madeUpConsole();
  return () => vi.unstubAllGlobals();
});

/** A reply that begins to stream into the chat. */
function begin(): ReplyMessage {
  const { store, asking, log } = made.parts;
  const reply: ReplyMessage = { role: "merro", content: "", at: 1, streaming: true };
  store.messages = [reply];
  asking.live = { msg: reply, ctrl: new AbortController() };
  log.renderChat();
  return reply;
}

/** The bytes of the reply's stream come in these pieces, each drawn. Answers what then stands in the chat. */
async function streamed(...pieces: Uint8Array[]): Promise<string> {
  const reply = begin();
  const body = new ReadableStream({
    pull(controller) {
      const piece = pieces.shift();
      if (piece) controller.enqueue(piece);
      else controller.close();
    },
  });
  const isWhole = await MerroChat.readSSE(new Response(body), (chunk) => {
    MerroChat.applyChunk(reply, chunk);
    made.parts.log.queueLive();
  });
  expect(isWhole).toBe(true);
  return made.chat.log.innerHTML;
}

test(`nothing in a reply runs, asks or is lost (seed ${SEED})`, async () => {
  const chance = chanceFrom(SEED);
  for (let n = 0; n < 400; n++) {
    const { text, words } = replyFrom(chance, 1 + chance.whole(12));
    const reply = begin();
    reply.content = text;
    reply.streaming = chance.oneIn(2);
    made.parts.log.renderChat();
    const { log } = made.chat;
    const read = log.textContent.match(/w\d+w/g);
    expect(read, JSON.stringify(text)).toEqual(words);
    for (const link of log.querySelectorAll("a")) expect(link.protocol).toMatch(/^(?:https?|mailto):$/);
  }
  await new Promise((over) => setTimeout(over, 100));
  expect("ran" in window).toBe(false);
  expect(requests.filter((url) => url.startsWith(EVIL))).toEqual([]);
});

test(`a reply cut at any byte ends as one that came whole (seed ${SEED})`, async () => {
  const chance = chanceFrom(SEED);
  for (let n = 0; n < 2; n++) {
    const { text } = replyFrom(chance, 6);
    const cut = chance.whole(text.length);
    const chunks = [text.slice(0, cut), text.slice(cut)].map((content) => ({ choices: [{ delta: { content } }] }));
    const lines = chunks.map((chunk) => `data: ${JSON.stringify(chunk)}\n\n`);
    const bytes = new TextEncoder().encode(`${lines.join("")}data: [DONE]\n\n`);
    const whole = await streamed(bytes);
    for (let at = 1; at < bytes.length; at++) {
      const got = await streamed(bytes.slice(0, at), bytes.slice(at));
      if (got !== whole) expect(got, `cut at ${at}: ${JSON.stringify(text)}`).toBe(whole);
    }
  }
});
