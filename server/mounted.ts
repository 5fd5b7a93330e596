import { readFile, realpath } from "node:fs/promises";
import { resolve } from "node:path";

/**
 * After a power cut a server may start before the share that holds its projects is mounted. It would begin anew in the empty
 * folder beneath, and what people save there is out of sight once the share comes. Linux lists what belongs where.
 */
export async function checkMounted(folder: string, listed = "/etc/fstab", mounted = "/proc/mounts"): Promise<void> {
  const there = await foldersIn(mounted);
  const below = `${await real(folder)}/`;
  for (const place of there.length ? await foldersIn(listed) : []) {
    const point = await real(place);
    if (below.startsWith(`${point}/`) && !there.includes(point))
      throw new Error(
        `nothing is mounted at ${place}, though ${listed} lists it. Mount it, or take its line out, then start Corvane again.`,
      );
  }
}

const real = (folder: string): Promise<string> => realpath(folder).catch(() => resolve(folder));

/** The second word of each line, with blanks in it written as "\040". */
async function foldersIn(table: string): Promise<string[]> {
  const lines = (await readFile(table, "utf8").catch(() => "")).split("\n");
  const folders = lines.flatMap((line) => /^\s*[^#\s]\S*\s+(\/\S*)/.exec(line)?.[1] ?? []);
  return folders.map((folder) =>
    folder.replace(/\\([0-7]{3})/g, (_, code) => String.fromCharCode(Number.parseInt(code, 8))),
  );
}
