import { expect, test } from "vitest";
import type { ConsoleParts } from "../context";
import { createElements } from "../elements";
import { only } from "../stand-ins.fixture";
import { keepTypedWords } from "./typed-words";

test("what was typed, or was on its way to a job, is in the box again once the page has loaded anew", () => {
  const load = (onItsWay = "") => {
    const chat = createElements(document.createElement("section"));
    const parts = only({ form: { onItsWay, autosize() {} } })() as ConsoleParts;
    keepTypedWords({ chat }, { parts: () => parts });
    return chat.input;
  };
  load("The north lot").value = "and the barn";
  dispatchEvent(new Event("pagehide"));
  expect(load().value).toBe("The north lot\nand the barn");
  expect(load().value).toBe("");
});
