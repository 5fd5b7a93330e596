import { afterEach, expect, test, vi } from "vitest";
import { carry } from "./other-pages";

afterEach(() => void vi.unstubAllGlobals());

test.each(["https", "plain http"])("over %s a message is one tab's until that lets it go", async (way) => {
  if (way === "plain http") vi.stubGlobal("navigator", {});
  const letGo = await carry(way);
  expect(await carry(way)).toBeNull();
  letGo!();
  await expect.poll(() => carry(way)).not.toBeNull();
});
