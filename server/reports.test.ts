import { readdir, readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test } from "vitest";
import { openServer } from "./stores.fixture";

test("a report waits in the server's folder without passwords and addresses, beside the project when that was ticked", async () => {
  const server = await openServer();
  const ask = async (path: string, method = "GET", json?: object) => {
    const headers = { "X-Corvane-App": "1" };
    return (
      await server.fetch(`api/${path}`, { method, headers, body: json ? JSON.stringify(json) : undefined })
    ).json();
  };
  const { map } = await ask("projects", "POST", { title: "Howe Farm" });
  const client = { log: [{ text: "sent with password: maple7 to ann@example.com" }] };
  const what = "The map went white";
  const kept = await ask("report", "POST", {
    what,
    client,
    include_project: true,
    project: { map, chain: "/etc/hosts" },
  });
  expect(kept).toMatchObject({ sender: { present: false } });
  expect(await ask("report", "POST", { what: " " })).toMatchObject({ error: "Say what happened first." });

  const folder = join(server.projects, ".reports");
  const [name, ...others] = await readdir(folder);
  expect([others, (await readdir(join(folder, name!))).sort()]).toEqual([[], ["project.deedmap", "report.json"]]);
  const report = await readFile(join(folder, name!, "report.json"), "utf8");
  expect(report).toContain(what);
  expect(report).not.toMatch(/maple7|ann@/);
  expect(await ask("report")).toMatchObject({ thinking: false, reports: [{ state: "waiting" }] });
  expect(JSON.stringify(await ask("files/list"))).not.toContain("reports");

  const long = "x".repeat(3_000_000); // looked through anew from each letter, it would take hours
  await ask("report", "POST", { what: `Another project's ${long}` });
  await ask(`files?dir=${map.slice(0, map.lastIndexOf("/"))}`, "DELETE");
  expect(await ask("projects/deleted?all=1", "DELETE")).toMatchObject({ removed: { reports_waiting: 1 } });
  expect(await readdir(folder)).toHaveLength(1);
  await server.close();
});

test("a report that can't be kept whole isn't there at all", async () => {
  const server = await openServer();
  const headers = { "X-Corvane-App": "1" };
  const { map } = await (
    await server.fetch("api/projects", { method: "POST", headers, body: '{"title":"Howe"}' })
  ).json();
  const folder = join(server.projects, ".saving");
  await rm(folder, { recursive: true });
  await writeFile(folder, "no room"); // as where the disk takes no more
  const body = JSON.stringify({ what: "It stopped", include_project: true, project: { map } });
  expect((await server.fetch("api/report", { method: "POST", headers, body })).ok).toBe(false);
  expect((await (await server.fetch("api/report")).json()).reports).toEqual([]);
  await server.close();
});
