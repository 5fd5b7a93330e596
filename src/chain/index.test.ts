import { expect, test } from "vitest";
import { loadChainEditing } from "./index";

const Chain = await loadChainEditing();

test("every member of Chain is there, with 34 ways to change a chain", () => {
  const absent = Object.entries(Chain).filter(([, member]) => member === undefined);
  expect(absent).toEqual([]);
  expect(Object.keys(Chain)).toHaveLength(169);
  expect(Object.keys(Chain.ops)).toHaveLength(34);
});
