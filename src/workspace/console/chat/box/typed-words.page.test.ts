import { expect, test } from "vitest";
import type { ConsoleParts } from "../../context";
import { createElements } from "../../elements";
import { only } from "../../stand-ins.fixture";
import { keepTypedWords } from "./typed-words";

test("what was typed is in the box again once the page has loaded anew, and what was on its way to a job is asked about", () => {
  const asked: unknown[] = [];
  const load = (text = "") => {
    const chat = createElements(document.createElement("section"));
    const onItsWay = text ? { text, message: { id: "m1" } } : null;
    const jobLine = { answerLeft: (sent: unknown) => asked.push(sent) };
    const parts = only({ form: { onItsWay }, jobLine })() as ConsoleParts;
    keepTypedWords({ chat }, { parts: () => parts, when: (run) => void run(parts) });
    return chat.input;
  };
  load("The north lot").value = "and the barn";
  dispatchEvent(new Event("pagehide"));
  expect(load().value).toBe("and the barn");
  expect(asked).toEqual([{ text: "The north lot", message: { id: "m1" } }]);
  expect([load().value, asked.length]).toEqual(["", 1]);
});
