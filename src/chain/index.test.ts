import { expect, test } from "vitest";
import { loadChainEditing } from "./index";

const Chain = await loadChainEditing();

test("every member of Chain is there", () => {
  const absent = Object.entries(Chain).filter(([, member]) => member === undefined);
  expect(absent).toEqual([]);
  expect(Object.keys(Chain)).toHaveLength(169);
});
