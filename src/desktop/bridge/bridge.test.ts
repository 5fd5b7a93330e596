import { expect, test, vi } from "vitest";
import { makeBridge } from "./bridge";

function bridge() {
  const listeners = new Map<string, (event: unknown, ...message: unknown[]) => void>();
  const invoke = vi.fn(async (..._: unknown[]): Promise<unknown> => undefined);
  const made = makeBridge({ invoke, on: (name, listener) => listeners.set(name, listener) }, "linux");
  const hears = (channel: string, ...message: unknown[]) => listeners.get(`corvane:${channel}`)?.({}, ...message);
  return { made, invoke, hears, listeners };
}

const documents = Array.from({ length: 6000 }, () => ({ sha: 1, more: "x" }));
const goal = { book: "1".repeat(9), other: "x" };

// biome-ignore lint/suspicious/noExplicitAny: a page may hand over anything
test.each<[string, any[], unknown[]]>([
  ["merroConnect", [], ["merro-connect"]],
  ["merroConnect", [null], ["merro-connect"]],
  ["merroConnect", [7], ["merro-connect", "7"]],
  ["merroRequest", [{}], ["merro-request", { method: "GET", path: "", active: false }]],
  [
    "merroRequest",
    [{ path: "a", json: {}, bytes: "x", key: "m1" }],
    ["merro-request", { method: "GET", path: "a", active: false, key: "m1" }],
  ],
  ["merroStop", [null], ["merro-stop", ""]],
  ["merroCancel", [null], ["merro-cancel", "null"]],
  ["keptDocuments", ["x"], ["docs-have", null]],
  ["webPlace", ["d-1", "WEB"], ["web-place", "d-1", "main", null, false]],
  [
    "webPlace",
    ["d-1", "web", { x: "1", y: 2, w: 3, h: 4 }, 1],
    ["web-place", "d-1", "web", { x: 1, y: 2, w: 3, h: 4 }, false],
  ],
  ["webOpen", ["a"], ["web-open", "a", { link: "", record: true }]],
  ["setUiScale", ["1.2"], ["ui-scale", 1.2]],
])("%s(%j) leaves the page as plain values", (member, given, sent) => {
  const { made, invoke } = bridge();
  (made[member as "merro"] as (...args: unknown[]) => unknown)(...given);
  expect(invoke).toHaveBeenCalledWith(`corvane:${sent[0]}`, ...sent.slice(1));
});

test("lists are cut, and records keep only the fields that are known", () => {
  const { made, invoke } = bridge();
  made.keepDocuments("c", "t", documents as never, "m");
  const [, , , list] = invoke.mock.calls[0] as unknown as [string, string, string, unknown[]];
  expect([list.length, list[0]]).toEqual([5001, { sha: "1", ext: "", path: "", name: "" }]);
  made.webDemo("d-1", { goal });
  const [, , options] = invoke.mock.calls[1] as unknown as [string, string, { goal: object }];
  expect(Object.keys(options.goal)).toHaveLength(11);
});

test("a listener hears plain values, and the update's last word at once", async () => {
  const { made, invoke, hears, listeners } = bridge();
  made.onOpenFile("x" as never);
  expect([listeners.size, invoke.mock.calls.length]).toEqual([0, 0]);
  invoke.mockResolvedValueOnce({ state: "ready", version: "2.0.0", more: 1 });
  const told = vi.fn();
  made.onUpdate(told);
  await vi.waitFor(() => expect(told).toHaveBeenCalledWith({ state: "ready", version: "2.0.0" }), 60_000);
  hears("update", { state: 7 });
  expect(told).toHaveBeenCalledTimes(1);
  const file = vi.fn();
  made.onOpenFile(file);
  hears("open-file", { name: "a.corvane" });
  expect(file).toHaveBeenCalledWith({ name: "a.corvane", error: "it couldn't be read" });
});
