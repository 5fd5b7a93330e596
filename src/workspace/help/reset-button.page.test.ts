import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { addResetButton } from "./reset-button";

afterEach(() => document.body.replaceChildren());

function offered(server: string | null, titles: string[]) {
  document.body.innerHTML = '<div id="menubar"></div>';
  const reset = vi.fn(() => new Promise(() => {})); // the page would load again
  const storage = { server, reset, init: async () => ({ server }) };
  const projects = { list: async () => titles };
  // biome-ignore lint/suspicious/noExplicitAny: only what it uses
  addResetButton({ edition: {}, storage, projects, map: { flushSave: async () => {} } } as any);
  return reset;
}

async function pressTwice() {
  await page.getByRole("button", { name: "Reset" }).click();
  await page.getByRole("button", { name: "Click again to reset" }).click();
}

test("projects that only this browser has are deleted by nobody who wasn't told", async () => {
  const reset = offered(null, ["Mill Pond", "Alder Brook"]);
  await pressTwice();
  await expect.element(page.getByText(/deletes 2 projects in this browser for good/)).toBeVisible();
  await page.getByRole("button", { name: "Cancel" }).click();
  expect(reset).not.toHaveBeenCalled();
  await pressTwice();
  await page.getByRole("button", { name: "Delete and Reset" }).click();
  await expect.poll(() => reset.mock.calls.length).toBe(1);
});

test.each([
  ["a server keeps the projects", "http://localhost", ["Mill Pond"]],
  ["there are none", null, []],
])("nothing is asked where %s", async (_, server, titles) => {
  const reset = offered(server, titles);
  await pressTwice();
  await expect.poll(() => reset.mock.calls.length).toBe(1);
});
