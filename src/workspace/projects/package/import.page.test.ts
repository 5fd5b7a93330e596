import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { loadCorvaneProject } from "../../../store";
import { storeOf } from "../../../store/project/store.fixture";
import { createImport } from "./import";

const DEEDMAP = "deedmaps/smith-sons/smith-sons.deedmap";

test("the user is told that only one file of several opens, and that it may be another project than the one here", async () => {
  const store = storeOf({ [DEEDMAP]: { deedmap: "0.1", title: "Smith & Sons", layers: [] } });
  const { bytes } = await (await loadCorvaneProject()).pack(store, `/outbox/${DEEDMAP}`);
  const toast = vi.fn();
  const list = async () => [{ name: "smith-sons", title: "Smith, Sons" }];
  const needs = { edition: {}, projects: { where: () => "here", list }, store, toast };
  const { importFile } = createImport(needs as unknown as Parameters<typeof createImport>[0], () => ({
    console: null,
  }));

  const done = importFile(new File([bytes], "smith.corvane"), new File([], "howe.corvane"));
  await expect.element(page.getByRole("dialog")).toHaveTextContent(/called "Smith, Sons".* "Smith & Sons"/);
  await userEvent.keyboard("{Escape}");
  await done;
  expect(toast.mock.calls).toEqual([[expect.stringContaining("Only smith.corvane opens"), true]]);
});
