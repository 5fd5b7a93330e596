import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { MerroChat } from "../../../../agent/replies";
import type { ReplyMessage } from "../../../../agent/types";
import { pause } from "../../../../base";
import { Dialogs } from "../../../../frame";
import { madeUpConsole } from "../../made-up-console.fixture";
import type { SavedSource } from "../../types";

const dialog = () => page.getByRole("dialog", { name: "Help Merro Find the Records" });

/** A reply that asks for these sites, in the middle of the owner's own work. */
function asksFor(sites: object[], work = () => {}) {
  const args = { sites, place: { town: "Howe", county: "York", state: "ME" } };
  vi.spyOn(MerroChat, "actions").mockReturnValue([{ action: "site.setup", args }]);
  const saved: Record<string, unknown>[] = [];
  const made = madeUpConsole({
    "POST registry/setup": (json): SavedSource => {
      saved.push(json);
      return { id: `s${saved.length}`, name: json.name, kind: json.kind };
    },
    "POST chat": () => new Promise(() => {}),
  });
  Object.assign(made.host.edition, { BROWSER: true });
  const reply: ReplyMessage = { role: "merro", content: "Where?", at: 5, elapsed: 1 };
  made.parts.store.messages.push(reply);
  work();
  made.parts.actions.runMerroActions(reply);
  return { ...made, saved };
}

test("two sites of one kind are saved apart, and the agent is told of each", async () => {
  const { parts, saved } = asksFor([
    { kind: "tax_map", name: "The state's parcels", url: "https://state.example/", found: "search", statewide: true },
    { kind: "tax_map", name: "The town's maps" },
  ]);
  await dialog().getByRole("button", { name: "Save" }).click();
  await expect.poll(() => parts.store.messages.length).toBe(3);
  expect(saved).toMatchObject([
    { name: "The state's parcels", by: "found", county: "", url: "https://state.example/" },
  ]);
  expect(parts.store.messages[1]).toMatchObject({
    text: "I've set up The state's parcels for Howe, York County, ME. Carry on with the job. (Corvane: the sites are s1, tax_map)",
    shown: "I've set up The state's parcels for Howe, York County, ME. Carry on with the job.",
  });
});

test("it waits for a form that stands open, and takes no letter that was meant for something else", async () => {
  let close = () => {};
  asksFor([{ kind: "registry", name: "Deeds", url: "https://deeds.example/", found: "search" }], () => {
    ({ close } = Dialogs.open({ title: "Add instrument", body: document.createElement("input") }));
  });
  await pause(600);
  expect(dialog().query()).toBeNull();
  close();
  await expect.element(dialog()).toBeVisible();
  await userEvent.keyboard("Howe");
  const address = dialog().getByRole("textbox", { name: "Registry of deeds web address" });
  await expect.element(address).toHaveValue("https://deeds.example/");
  await dialog().getByRole("button", { name: "Later" }).click();
});

test("a place shown in the browser is saved for the site it was shown for", async () => {
  const { parts } = asksFor([
    { kind: "registry", name: "Deeds" },
    { kind: "tax_map", name: "The state's parcels" },
    { kind: "tax_map", name: "The town's maps" },
  ]);
  await dialog().getByRole("button", { name: "Save" }).click();
  await expect.element(dialog()).toHaveTextContent("Type a web address, or press Show Merro.");
  const directions = dialog().getByRole("textbox", { name: "How to get to the records" }).first();
  await directions.fill("Search, then Book");
  await dialog().getByRole("button", { name: "Later" }).click();

  const town: SavedSource = { id: "t", name: "Howe's maps", kind: "tax_map" };
  parts.actions.placed(town, { kind: "tax_map", name: "The town's maps" });
  await expect.element(dialog()).toBeVisible();
  const sections = () => [...document.querySelectorAll(".site-row")].map((row) => /Saved\./.test(row.textContent));
  expect(sections()).toEqual([false, false, true]);
  await expect.element(directions).toHaveValue("Search, then Book");
  await dialog().getByRole("textbox", { name: "Registry of deeds web address" }).fill("https://deeds.example/");
  await dialog().getByRole("button", { name: "Save" }).click();
  await expect
    .poll(() => parts.store.messages.at(1))
    .toMatchObject({
      shown: "I've set up Howe's maps and Deeds for Howe, York County, ME. Carry on with the job.",
    });
});
