import { expect, test } from "vitest";
import { page } from "vitest/browser";
import type { ConsoleHost } from "../types";
import { createChanges } from "./changes";

test("each way back is found by its own words, in the row of its revision", async () => {
  const at = new Date(2026, 0, 5, 10, 11).toISOString(); // told as the clock here says it
  const revisions = [{ rev: 2, op: "event add", by: "merro", at, summary: "Filed a deed" }];
  const host = {
    project: { now: null },
    chain: { path: "a.chain", doc: { rev: 2, revisions } },
    revertTo: async () => {},
    storage: { apiJSON: async () => ({ files: [{ path: "a.chain.history/1.chain" }] }) },
  };
  createChanges(host as unknown as ConsoleHost).merroChangesDialog();
  await page.getByRole("button", { name: "Explore revisions" }).click();
  const row = page.getByRole("group", { name: "Rev 2 · 2026-01-05 10:11" });
  await expect.element(row.getByRole("button", { name: "Go back to before this" })).toBeEnabled();
  await page.getByRole("button", { name: "Close" }).last().click();
});
