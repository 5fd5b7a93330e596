import { readdir, utimes } from "node:fs/promises";
import { join } from "node:path";
import { afterEach, expect, test } from "vitest";
import { openServer } from "./stores.fixture";

let server: Awaited<ReturnType<typeof openServer>>;
afterEach(() => server.close());

const ask = async (path: string, method = "GET", body?: string) => {
  const answer = await server.fetch(`api/${path}`, { method, body, headers: { "X-Corvane-App": "1" } });
  return answer.json();
};
const documentOf = (letter: string) => `${letter.repeat(64)}.pdf`;
const add = (letter: string) => ask(`file?path=/outbox/library/${documentOf(letter)}`, "PUT", "deed");

/** A project whose chain names these documents. */
async function project(title: string, ...documents: string[]): Promise<string> {
  const { dir, chain } = await ask("projects", "POST", JSON.stringify({ title }));
  const named = documents.map((letter) => `../../library/${documentOf(letter)}`);
  await ask(`file?path=${chain}.history/1.chain`, "PUT", JSON.stringify(named));
  return dir;
}

const removeForever = async (dir: string) => {
  const { deleted } = await ask(`files?dir=${dir}`, "DELETE");
  return ask(`projects/deleted?name=${deleted}`, "DELETE");
};

test("a document goes for good with the last project that names it, unless somebody is just adding it", async () => {
  server = await openServer();
  const library = join(server.projects, "library");
  for (const letter of "abcd") {
    await add(letter);
    await utimes(join(library, documentOf(letter)), 1, 1);
  }
  const howe = await project("Howe", "a", "b", "c", "d");
  const marsh = await project("Marsh", "b");
  await ask(`files?dir=${await project("Mill", "c")}`, "DELETE"); // it could be restored
  await add("d"); // another project file is being opened, and its chain comes last

  expect(await removeForever(howe)).toMatchObject({ removed: { documents: 1 }, unfinished: true });
  expect(await readdir(library)).toEqual(["b", "c", "d"].map(documentOf));
  expect(await removeForever(marsh)).toMatchObject({ removed: { documents: 1 } });

  await utimes(join(library, documentOf("d")), 1, 1);
  expect(await ask("projects/deleted?all=1", "DELETE")).toMatchObject({ removed: { documents: 2 }, unfinished: false });
  expect(await readdir(library)).toEqual([]);
});
