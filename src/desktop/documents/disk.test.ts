import { readdir, rename } from "node:fs/promises";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { ownFolder } from "../own-folder.fixture";
import { createOwnFiles } from "../shell/own-files";
import { writeWhole } from "./disk";

vi.mock("node:fs/promises", { spy: true });

test("a new file is kept though a virus scanner looks at it first", async () => {
  const folder = await ownFolder();
  const held = () => vi.mocked(rename).mockRejectedValueOnce(Object.assign(new Error("it is open"), { code: "EBUSY" }));
  held();
  await writeWhole(join(folder, "deed.pdf"), Buffer.from("deed"));
  held();
  await createOwnFiles(folder, { platform: "win32", pid: 1 }).writeOwn("device.key", "key");
  expect(await readdir(folder)).toEqual(["deed.pdf", "device.key"]);
});
