import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ListedProject } from "./listing";
import { chooseProject } from "./open-dialog";

afterEach(() => userEvent.keyboard("{Escape}"));

const HOWE = { map: "howe/howe.deedmap", title: "Howe Farm", name: "howe", instruments: 2, layers: 1, modified: 0 };
const file = page.getByRole("button", { name: "Choose a .corvane file…" });

function choose(list: Promise<unknown>, importFile = (_: File) => {}): void {
  const ws = { edition: {}, map: { path: null }, where: () => "here", openMap: async () => {} };
  void chooseProject(
    { ...ws, list: () => list as Promise<ListedProject[]> } as unknown as Parameters<typeof chooseProject>[0],
    importFile,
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

test("a project file dropped beside its box opens too, and the dialog goes", async () => {
  const opened = vi.fn();
  choose(Promise.resolve([HOWE]), opened);
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(new File([], "howe.corvane"));
  await expect.element(file).toBeVisible();
  const heading = page.getByRole("heading", { name: "Open project" }).element();
  heading.dispatchEvent(new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true }));
  expect(opened).toHaveBeenCalledOnce();
  await expect.element(file).not.toBeInTheDocument();
});
