import { expect, test } from "vitest";

test("the folder's door opens without a page", async () => {
  const frame = await import(".");
  expect([frame.CorvaneRealms.docs(), frame.CorvaneKeys.label("map.fit")]).toEqual([[], "F"]);
});
