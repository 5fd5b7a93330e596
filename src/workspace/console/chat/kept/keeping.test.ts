import { beforeEach, expect, test, vi } from "vitest";
import type { ChatMessage } from "../../types";
import { createKeeping, readChat } from "./keeping";

/** A browser's storage with room for so many characters. */
function storageOf(room: number) {
  const texts = new Map<string, string>();
  const size = () => [...texts].reduce((sum, [key, text]) => sum + key.length + text.length, 0);
  return {
    texts,
    getItem: (key: string) => texts.get(key) ?? null,
    key: (place: number) => [...texts.keys()][place] ?? null,
    get length() {
      return texts.size;
    },
    setItem(key: string, text: string) {
      if (size() - (texts.get(key)?.length ?? 0) + text.length > room) throw new Error("full");
      texts.set(key, text);
    },
  };
}

const user = (text: string): ChatMessage => ({ role: "user", text, at: 1 });
const reply = (content: string, reasoning = ""): ChatMessage => ({ role: "merro", content, at: 2, reasoning });
const words = (key = "chat:b") =>
  readChat(key).map((message) => (message.role === "merro" ? message.content : message.text));

let storage: ReturnType<typeof storageOf>;
let keepChat: ReturnType<typeof createKeeping>;

beforeEach(() => {
  storage = storageOf(2000);
  vi.stubGlobal("localStorage", storage);
  keepChat = createKeeping();
});

test("a full storage first gives up what a reload can do without, here and in other chats", () => {
  expect(keepChat("chat:b", [user("Who owns lot 7?"), reply("Nora Quist.", "x".repeat(3000))])).toBe("whole");
  expect(words()).toEqual(["Who owns lot 7?", "Nora Quist."]);

  storage.texts.set("corvane.next.chatConv", '"c-1"');
  storage.texts.set("corvane.next.chat:broken", "[{");
  expect(keepChat("chat", [reply("An older chat.", "y".repeat(1300))])).toBe("whole");
  expect(keepChat("chat:b", [user("z".repeat(1000))])).toBe("whole");
  expect(words("chat")).toEqual(["An older chat."]);
  expect(storage.texts.get("corvane.next.chatConv")).toBe('"c-1"');
  expect(storage.texts.get("corvane.next.chat:broken")).toBe("[{");
});

test("then the oldest messages go, and never all of them", () => {
  const chat = Array.from({ length: 8 }, (_, n) => user(`${n}${"-".repeat(300)}`));
  expect(keepChat("chat:b", chat)).toBe("newest");
  expect(words().map(([first]) => first)).toEqual(["4", "5", "6", "7"]);
  expect(keepChat("chat:b", [user("-".repeat(5000))])).toBe("nothing new");
  expect(words()).toHaveLength(4);
});

test("a job's turns still find their words after these were cut", () => {
  storage = storageOf(1e6);
  vi.stubGlobal("localStorage", storage);
  const job = { ...reply("a".repeat(250_000)), parts: [{ turn: 9, at: null, c0: 240_000, s0: 3, r0: 50 }] };
  keepChat("chat:b", [job as ChatMessage]);
  const [kept] = readChat("chat:b") as [typeof job & { content: string }];
  expect(kept.content).toMatch(/a\n\n\[… the rest was too long to keep in this browser\]$/);
  expect(kept.parts[0]).toMatchObject({ c0: kept.content.length, s0: 0, r0: 0 });
});
