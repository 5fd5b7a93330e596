import { expect, test } from "vitest";

test("the folder loads without a page", async () => {
  expect((await import(".")).DeedMap.create).toBeTypeOf("function");
});
