import "../../page/styles/index.css";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { deeds } from "../../workspace/deeds.fixture";
import { openChain } from "../open-chain.fixture";
import { createEditor } from ".";

const START = deeds({ "D1 1950": [], "D2 1960": [] });
START.events[0]!.exceptions = [{ key: "x1", words: "the old lane" }];
const MARK = { event: "D1", key: "x1", words: "the old lane", why: "it was sold later" };

test("a change to what Merro rewrote is made only when the user says so", async () => {
  const chain = openChain(START);
  const editor = createEditor(chain.deps);
  const amend = () => editor.apply("amend", { event: "D1", notes: "Read." });

  chain.store.beforeSave = () => chain.merro("amend", { event: "D1", grantee: "B  Howe" });
  const declined = expect(amend()).rejects.toThrow(
    "D1 of 1950, A to B and is now D1 of 1950, A to B  Howe, so nothing",
  );
  const dialog = page.getByRole("dialog", { name: "Changed While You Were Working" });
  await expect.element(dialog).toHaveTextContent('Instrument D1, its grantee: was "B", now "B· Howe". (A dot ·');
  expect(editor.busy).toBe(true);
  await page.getByRole("button", { name: "Cancel" }).click();
  await declined;

  chain.store.beforeSave = () => chain.merro("amend", { event: "D1", grantee: "C" });
  const made = amend();
  await page.getByRole("button", { name: "Apply to This" }).click();
  await made;
  expect(chain.stored().events[0]).toMatchObject({ grantee: "C", notes: "Read." });
});

test("an exception is marked by the words that the user has just read", async () => {
  const later = structuredClone(START);
  later.events[0]!.exceptions![0]!.words = "the old lane to the mill";
  const chain = openChain(later);
  const made = createEditor(chain.deps).apply("notException", MARK, { saw: START });
  await page.getByRole("button", { name: "Apply to This" }).click();
  await made;
  const [entry] = chain.stored().events[0]!.exceptions!;
  expect(entry).toMatchObject({ words: "the old lane to the mill", none: "it was sold later", none_by: "user" });
});
