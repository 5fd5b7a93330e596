import { expect, test, vi } from "vitest";
import type { ConsoleParts } from "../../context";
import { createElements } from "../../elements";
import { only } from "../../stand-ins.fixture";
import type { ConsoleHost } from "../../types";
import { keepTypedWords } from "./typed-words";

test("what was typed is in the box again once the page has loaded anew, and the files that aren't are named", () => {
  const toast = vi.fn();
  const load = (...pending: File[]) => {
    const chat = createElements(document.createElement("section"));
    const parts = only({ form: { pending } })() as ConsoleParts;
    keepTypedWords({ chat, toast } as unknown as ConsoleHost, { parts: () => parts });
    return chat.input;
  };
  load(new File(["Know all"], "deed.txt")).value = "The north lot";
  dispatchEvent(new Event("pagehide"));
  expect(load().value).toBe("The north lot");
  expect(toast).toHaveBeenCalledExactlyOnceWith(expect.stringContaining("Attach deed.txt again"), true, 8000);
  expect([load().value, toast.mock.calls.length]).toEqual(["", 1]);
});
