import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { createSettings } from "../page/settings";
import type { ChainListener } from "./chain-loading";
import { watchMarks } from "./marks-notice";

test("marks that need making again are told once for each chain and record, in its own words", async () => {
  const listeners = new Set<ChainListener>();
  const run = vi.fn();
  // biome-ignore lint/suspicious/noExplicitAny: only what it uses
  watchMarks({ settings: createSettings(), commands: { run }, loading: { listeners } } as any);
  const read = (marks_unrecorded: number, marks_record: string, same = false) => {
    const answer = { path: "/howe.chain", mtime: 1, doc: { chain: "0.4", lines: [], events: [] } };
    for (const listener of listeners) listener({ ...answer, marks_unrecorded, marks_record }, same);
  };
  const notices = () => document.querySelectorAll(".dlg").length;

  read(0, "r1");
  read(1, "r1", true);
  expect(notices()).toBe(0);
  read(1, "r1");
  await expect.element(page.getByText("1 mark credited to you")).toHaveTextContent("so it doesn't count as yours.");
  await page.getByRole("button", { name: "Later" }).click();
  read(1, "r1");
  expect(notices()).toBe(0);
  read(3, "r2");
  await expect.element(page.getByText("3 marks credited to you")).toHaveTextContent("so they don't count as yours.");
  await page.getByRole("button", { name: "Open Exceptions" }).click();
  await expect.poll(() => run).toHaveBeenCalledWith("edit.exceptions");
});
