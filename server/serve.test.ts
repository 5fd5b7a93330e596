import { mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { afterEach, expect, test } from "vitest";
import { startServer } from "./serve";
import { openServer } from "./stores.fixture";

let server: Awaited<ReturnType<typeof openServer>>;
const ask = async (path: string, method = "GET", json?: unknown, headers = {}) => {
  const answer = await server.fetch(`api/${path}`, {
    method,
    headers: { "X-Corvane-App": "1", ...headers },
    body: json === undefined ? undefined : JSON.stringify(json),
  });
  return { status: answer.status, ...(await answer.json()) };
};
afterEach(() => server.close());

test("with a token, nothing is told without it but that it is wanted", async () => {
  server = await openServer({ token: "maple" });
  const signedIn = { "X-Access-Token": "maple" };
  expect(await ask("status")).toMatchObject({ authorized: false, auth_required: true, api: 1, oldest_api: 1 });
  expect(await ask("status", "GET", undefined, signedIn)).toMatchObject({ authorized: true });
  for (const path of ["projects", "next/info", "file?path=/outbox/a.pdf"]) {
    expect((await ask(path)).status, path).toBe(401);
  }
  expect((await ask("projects", "POST", {}, { "X-Access-Token": "map" })).status).toBe(401);

  await ask("file?path=/outbox/a.pdf", "PUT", "deed", signedIn);
  const { files } = await ask("files/resolve", "POST", { paths: ["/outbox/a.pdf"] }, signedIn);
  const { url } = files["/outbox/a.pdf"];
  const opened = await server.fetch(`${url}&inline=1`);
  expect([opened.headers.get("Content-Disposition"), await opened.json()]).toEqual([null, "deed"]);
  expect((await server.fetch(url.replace("a.pdf&", "b.pdf&"))).status).toBe(404);
});

test("the page is served as this server's own, locked while a token is wanted", async () => {
  server = await openServer({ token: "maple" });
  await writeFile(join(server.folder, "index.html"), '<!doctype html><html lang="en"><head></head></html>');
  const page = await (await server.fetch("/")).text();
  expect(page).toMatch(/<html lang="en" class="corvane-locked"><head>\s*<meta name="corvane-server"/);
  for (const path of ["/..%2f..%2fetc/passwd", "/%2e%2e/x", "/.git/config", "/none", "/%"]) {
    expect((await server.fetch(path)).status, path).toBe(404);
  }
});

test("another site's page changes and reads nothing here, by whatever name it calls this machine", async () => {
  server = await openServer();
  const send = (headers: Record<string, string>) =>
    server.fetch("api/projects", { method: "POST", headers, body: "{}" }).then(({ status }) => status);
  expect(await send({ "Content-Type": "text/plain" })).toBe(403);
  expect(await send({ "X-Corvane-App": "1" })).toBe(200);
  const { request } = await import("node:http");
  const { files } = await ask("files/list");
  for (const path of ["/api/projects", `/${files[0].url}`]) {
    const status = await new Promise((resolve) => {
      const options = { port: server.port, path, headers: { Host: "evil.example" } };
      request(options, (answer) => resolve(answer.resume().statusCode)).end();
    });
    expect(status, path).toBe(403);
  }
});

test("a deleted project waits, comes back under a free name, and goes for good only when asked", async () => {
  server = await openServer();
  const { dir } = await ask("projects", "POST", { title: "Howe" });
  const [{ fid }] = (await ask("projects")).projects;
  const { deleted } = await ask(`files?dir=${dir}&fid=${fid}`, "DELETE");
  await ask("projects", "POST", { title: "Howe" });
  expect((await ask(`files?dir=${dir}&fid=${fid}`, "DELETE")).status).toBe(404);

  const [{ name, title, size }] = (await ask("projects/deleted")).deleted;
  expect([name, title, size > 0]).toEqual([deleted, "Howe", true]);
  expect(await ask("projects/restore", "POST", { name: "../x" })).toMatchObject({ status: 404 });
  expect(await ask("projects/restore", "POST", { name })).toMatchObject({ dir: "/outbox/deedmaps/howe-2" });
  expect((await ask("projects")).projects).toHaveLength(2);

  await ask(`files?dir=${dir}`, "DELETE");
  expect(await ask("projects/deleted?all=1", "DELETE")).toMatchObject({ deleted: 1, maps: [`${dir}/howe.deedmap`] });
  expect((await ask("projects/deleted")).deleted).toEqual([]);
  expect((await ask("storage")).total).toBeGreaterThan(0);
});

test("a first start gives the starter job; one that was deleted stays deleted", async () => {
  server = await openServer();
  const samples = join(server.folder, "samples");
  const job = join(samples, "mount-desert-tax-map-3");
  await mkdir(job, { recursive: true });
  await mkdir(join(samples, "library"));
  await writeFile(join(job, "tax-map-3.deedmap"), '{"deedmap":"0.1","layers":[]}');
  await writeFile(join(job, "EXAMPLETAXMAP.pdf"), "sheet");
  await writeFile(join(job, "lots-abc.chain"), '{"events":[{"documents":[{"path":"../../library/ab.pdf"}]}]}');
  await writeFile(join(samples, "library/ab.pdf"), "deed");

  const settings = { port: 0, projects: join(server.folder, "new"), page: server.folder, samples };
  const restart = async () => (await startServer(settings)).close();
  await restart();
  expect(await readFile(join(settings.projects, "library/ab.pdf"), "utf8")).toBe("deed");
  const map = join(settings.projects, "deedmaps/mount-desert-tax-map-3/tax-map-3.deedmap");
  await writeFile(map, "the owner's");
  await restart();
  expect(await readFile(map, "utf8")).toBe("the owner's");
  await rm(join(settings.projects, "deedmaps"), { recursive: true });
  await mkdir(join(settings.projects, ".deleted"));
  await restart();
  await expect(readFile(map)).rejects.toThrow("ENOENT");
});

test("a second server on one port or one folder says so, and leaves alone what the first is saving", async () => {
  server = await openServer();
  const saving = join(server.projects, ".saving/half");
  await writeFile(saving, "half a save");
  const second = (port: number) => startServer({ port, projects: server.projects, page: "", samples: "" });
  await expect(second(server.port)).rejects.toThrow(`Port ${server.port} is in use, perhaps by another Corvane.`);
  await expect(second(0)).rejects.toThrow("another Corvane server is working in it. Close that one first.");
  expect(await readFile(saving, "utf8")).toBe("half a save");
});
