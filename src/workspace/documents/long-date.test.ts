import { expect, test } from "vitest";
import type { EventRecord } from "../../chain/types";
import { longDate } from "./long-date";

test.each([
  ["1952-03-14", undefined, "14 March 1952"],
  ["1952-03", undefined, "March 1952"],
  ["1700-02-20", { signed: "1699/1700-02-10" }, "10 February 1699/1700 O.S."],
  ["about 1850", undefined, "about 1850"],
])("%s reads in words", (date, old_style, text) => {
  expect(longDate(date, { old_style } as unknown as EventRecord, "signed")).toBe(text);
});
