/** The agent's chat: drawn whole on a large map, and kept while the browser's storage is full. */
import "../src/page/styles/index.css";
import type { ReplyMessage } from "../src/agent/types";
import { madeUpConsole } from "../src/workspace/console/made-up-console.fixture";
import type { ChatMessage } from "../src/workspace/console/types";
import { median, race, tell } from "./shared/figures";
import { frameTime } from "./shared/frames";

const { parts, map } = madeUpConsole();
const { store, log, asking } = parts;
await map.open("town/town.deedmap");

const WORDS = "The lot came to Nora Quist by the deed in Book 6994, Page 118, and runs N 12 E 340 feet to a stone.\n\n";

const chatOf = (replies: number, length = 1): ChatMessage[] =>
  Array.from({ length: replies }, (_, n) => ({
    role: "merro",
    content: `Reply ${n}. ${WORDS.repeat(length)}`,
    at: n,
    elapsed: 1,
    reasoning: "I look at the next deed. ".repeat(length),
  }));

function drawWith(features: number): () => void {
  const monuments = Array.from({ length: features }, (_, n) => {
    return { id: `M-${n}`, name: `stone ${n}`, kind: "stone", layer: "lots" };
  });
  return () => {
    map.lotFeatures = () => ({ monuments, lines: [], lots: [] });
    log.renderChat();
  };
}

store.messages = chatOf(200, 5);
tell("200 replies drawn on a map of 5,000 features", await race(drawWith(5000), drawWith(50)), "of 50", 2);

drawWith(1000)();
const [long, short] = [await timeToGrow(60), await timeToGrow(6)];
tell("A job's reply of 60 turns, 300 KB, grows by a word", { ours: long, reference: short }, "of 6 turns", 3);

// Thirty other chats, and then the rest of the room.
for (let n = 0; n < 30; n++) localStorage.setItem(`corvane.next.chat:p${n}`, JSON.stringify(chatOf(100, 6)));
for (let size = 1 << 22; size >= 64; size >>= 1) {
  try {
    localStorage.setItem(`filling ${size}`, "x".repeat(size));
  } catch {
    // There is no room for so much any more.
  }
}
store.messages = chatOf(200, 40);
const saving = await race(
  () => store.saveChat(true),
  () => JSON.parse(JSON.stringify(store.messages)),
);
tell("A chat kept beside 30 others in a full storage", saving, "read and written as JSON", 6);
/** A job's reply streams in, its earlier turns long done. */
async function timeToGrow(turns: number): Promise<number> {
  const msg: ReplyMessage = { role: "merro", content: "", at: 0, streaming: true, parts: [] };
  for (let turn = 1; turn <= turns; turn++) {
    msg.parts!.push({ turn, at: null, c0: msg.content.length, s0: 0, r0: 0 });
    msg.content += WORDS.repeat(50);
  }
  store.messages = [msg];
  asking.live = { msg, ctrl: new AbortController() };
  log.renderChat();
  const times: number[] = [];
  for (let word = 0; word < 200; word++) {
    msg.content += "more ";
    times.push(await frameTime(log.queueLive));
  }
  asking.live = null;
  return median(times);
}

localStorage.clear();
document.title = "done";
