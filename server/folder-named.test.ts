import { mkdir, mkdtemp, rm } from "node:fs/promises";
import { homedir, tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { expect, test } from "vitest";
import { folderNamed } from "./folder-named";

test.each([
  ["~/firm", join(homedir(), "firm")],
  ['"/srv/the firm"', resolve("/srv/the firm")],
  ["'~/firm' ", join(homedir(), "firm")],
  ["/srv/smith's", resolve("/srv/smith's")],
  ["firm~", resolve("firm~")],
  ['""', ""], // the folder that the server runs in would be read and served
])("the setting %s names a folder as its writer means it", (setting, folder) => {
  expect(folderNamed(setting)).toBe(folder);
});

test("a folder that was made by the setting's very letters is kept to", async () => {
  const room = await mkdtemp(join(tmpdir(), "folder-named-"));
  const made = join(room, "firm ");
  await mkdir(made);
  expect(folderNamed(made)).toBe(made);
  await rm(room, { recursive: true });
});
