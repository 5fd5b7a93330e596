import { afterEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ListedProject } from "./listing";
import { chooseProject } from "./open-dialog";

afterEach(() => userEvent.keyboard("{Escape}"));

const HOWE = { map: "howe/howe.deedmap", title: "Howe Farm", name: "howe", instruments: 2, layers: 1, modified: 0 };
const file = page.getByRole("button", { name: "Choose a .corvane file…" });

function choose(list: Promise<unknown>): void {
  const ws = { edition: {}, map: { path: null }, where: () => "here", openMap: async () => {} };
  void chooseProject(
    { ...ws, list: () => list as Promise<ListedProject[]> } as unknown as Parameters<typeof chooseProject>[0],
    () => {},
  );
}

test("a project can be chosen the moment the dialog shows, and nothing in it moves", async () => {
  let come = (_: unknown[]) => {};
  choose(
    new Promise((resolve) => {
      come = resolve;
    }),
  );
  await expect.element(page.getByRole("dialog", { name: "Opening…" })).toBeInTheDocument();
  expect(file.query()).toBeNull();
  come([HOWE]);
  await expect.element(page.getByRole("button", { name: /^Howe Farm/ })).toHaveFocus();
});

test("a file can be opened though the list of projects never comes", async () => {
  choose(new Promise(() => {}));
  await expect.element(file).toBeVisible();
});
