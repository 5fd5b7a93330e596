import { afterEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import type { DialogHandle } from "../../../frame/types";
import { projectsDialog } from ".";

let dialog: DialogHandle;
afterEach(() => dialog.close());

test("deleted projects of one title are told apart by their folders, before they are deleted forever", async () => {
  const deleted = ["howe", "howe-2"].map((folder) => {
    return { name: `1790000000000-${folder}`, title: "Howe", size: 2048, deleted: 1790000000000 };
  });
  const answers: Record<string, unknown> = { storage: {}, "projects/deleted": { deleted, forever: "everything" } };
  const storage = { apiJSON: async (path: string) => answers[path] };
  dialog = projectsDialog({ storage, map: {}, list: async () => [] } as never);
  await page.getByRole("button", { name: "Delete Forever Howe (howe-2)" }).click();
  await expect.element(page.getByRole("dialog", { name: 'Delete "Howe (howe-2)" forever?' })).toBeVisible();
  await page.getByRole("button", { name: "Cancel" }).click();
});
