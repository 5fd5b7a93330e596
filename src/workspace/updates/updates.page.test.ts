import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { DesktopBridge } from "../../base/types";
import { createUpdates } from ".";
import type { UpdateWord } from "./words";

let say: (word: UpdateWord) => void;
const restartToUpdate = vi.fn(async () => {});
const storage = { memoryWrites: 0 };
const map = { unsaved: false, flushSave: vi.fn(async () => {}) };

/** The page as it has just loaded: what was put off before is in its tab's storage. */
function load() {
  document.body.replaceChildren();
  const bridge = { restartToUpdate, onUpdate: (told: typeof say) => void (say = told) };
  Object.assign(window, { CorvaneDesktop: bridge as unknown as DesktopBridge });
  const ws = { build: {}, edition: {}, storage, settings: {}, commands: { register() {} }, map };
  // biome-ignore lint/suspicious/noExplicitAny: only what it uses
  createUpdates(ws as any, () => ({ files: {} }) as any);
}

beforeEach(() => {
  vi.clearAllMocks();
  Object.assign(storage, { memoryWrites: 0 });
  Object.assign(map, { unsaved: false });
  sessionStorage.clear();
  load();
});
afterEach(() => {
  document.body.replaceChildren();
  Reflect.deleteProperty(window, "CorvaneDesktop");
});

const offers = () => [...document.querySelectorAll(".update-offer p")].map(({ textContent }) => textContent);

test("an offer put off stays away through a reload; another version's comes", async () => {
  say({ state: "ready", version: "3.2.8" });
  expect(offers()).toEqual(["Corvane 3.2.8 is ready."]);
  await page.getByRole("button", { name: "Later" }).click();
  load();
  say({ state: "ready", version: "3.2.8" });
  expect(offers()).toEqual([]);
  say({ state: "ready", version: "3.2.9" });
  expect(offers()).toHaveLength(1);
  say({ state: "current", version: "" });
  expect(offers()).toEqual([]);
});

test("the app restarts once the map's change is saved, and never over work that can't be kept", async () => {
  const press = async () => {
    say({ state: "ready", version: "3.2.8" });
    await page.getByRole("button", { name: "Restart to Update" }).click();
  };
  map.unsaved = true;
  map.flushSave.mockImplementationOnce(async () => void (map.unsaved = false));
  await press();
  await vi.waitFor(() => expect(restartToUpdate).toHaveBeenCalledTimes(1), 60_000);

  storage.memoryWrites = 1;
  await press();
  await expect.element(page.getByRole("dialog", { name: "Your work isn't kept yet" })).toBeVisible();
  expect(restartToUpdate).toHaveBeenCalledTimes(1);
});
