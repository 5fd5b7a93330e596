import { expect, onTestFinished, test, vi } from "vitest";
import { __vitePreload } from "./fetched-code";

test("a file that can't be fetched takes none along that waits behind it", async () => {
  onTestFinished(() => void vi.unstubAllGlobals());
  vi.stubGlobal("fetch", async (file: string) => new Response(null, { status: file.includes("lost") ? 404 : 200 }));
  const asked = ["lost-1.js", "lost-2.js", "map.js", "chain.js"].map((file) =>
    __vitePreload(async () => file, [file], "https://firm.example/"),
  );
  const came = await Promise.allSettled(asked);
  expect(came.map(({ status }) => status)).toEqual(["rejected", "rejected", "fulfilled", "fulfilled"]);
});
