import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { OwnFiles } from "./shell/own-files";
import type { Platform } from "./types";

const NAME = "THIRD-PARTY-NOTICES.txt";

/** Opens the notices with the system's viewer. They lie inside the app's package, where no other program can read. */
export async function openNotices(
  { shell }: Pick<Platform, "shell">,
  { folder, ownFolder }: OwnFiles,
  programFolder: string,
): Promise<{ ok: true } | { error: "failed" }> {
  try {
    const text = await readFile(join(programFolder, NAME));
    await ownFolder();
    const copy = join(folder, NAME);
    await writeFile(copy, text);
    const trouble = await shell.openPath(copy);
    return trouble ? { error: "failed" } : { ok: true };
  } catch {
    return { error: "failed" };
  }
}
