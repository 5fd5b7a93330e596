import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { checkMounted } from "./mounted";

test("a folder is refused only while nothing is mounted where the system lists a share", async (context) => {
  context.skip(process.platform === "win32", "no system lists them there");
  const folder = await mkdtemp(join(tmpdir(), "corvane-mounted-"));
  const [listed, mounted] = [join(folder, "fstab"), join(folder, "mounts")];
  await writeFile(
    listed,
    "# nas:/old /srv/old nfs\nUUID=1 / ext4\nUUID=2 none swap\nnas:/jobs  /srv/our\\040firm/ nfs nofail\n",
  );
  const check = (projects: string) => checkMounted(projects, listed, mounted);
  await check("/srv/our firm"); // no system that says what is mounted
  await writeFile(mounted, "/dev/sda1 / ext4 rw\n");
  await expect(check("/srv/our firm")).rejects.toThrow("nothing is mounted at /srv/our firm");
  await expect(check("/srv/our firm/projects")).rejects.toThrow("nothing is mounted");
  for (const elsewhere of ["/srv/our firm 2", "/srv", "/srv/old"]) await check(elsewhere);
  await writeFile(mounted, "/dev/sda1 / ext4 rw\nnas:/jobs /srv/our\\040firm nfs4 rw\n");
  await check("/srv/our firm/projects");
  await rm(folder, { recursive: true });
});
