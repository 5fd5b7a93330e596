import { expect, test } from "vitest";
import { answer, type Place } from "../src/store/serving";
import { rememberedOutlines } from "./outlines";

test("a map is read again once it was saved, or couldn't be read", async () => {
  const read = rememberedOutlines();
  let reads = 0;
  let text = "{"; // as while its disk is away
  const titleAt = async (modified: number) => {
    const bytes = async () => new Blob();
    const readText = async () => {
      reads++;
      return text;
    };
    const file = { path: "/a.deedmap", name: "a.deedmap", mime: "", size: 9, modified, bytes, text: readText };
    return (await read(file))?.title;
  };
  expect(await titleAt(1)).toBeUndefined();
  text = '{"title":"Howe"}';
  expect([await titleAt(1), await titleAt(1), reads]).toEqual(["Howe", "Howe", 2]);
  text = '{"title":"Marsh"}';
  expect(await titleAt(2)).toBe("Marsh");
});

test("the first lists after a start hardly read a file twice, and leave others room to read theirs", async () => {
  const read = rememberedOutlines();
  let reads = 0;
  const text = async () => {
    reads++;
    await new Promise(setImmediate);
    return "{}";
  };
  const file = { name: "", mime: "", size: 9, modified: 1, bytes: async () => new Blob(), text };
  const files = Array.from({ length: 100 }, (_, n) => ({ ...file, path: `/${n}.deedmap` }));
  const lists = Promise.all([...files, ...files].map(read));
  while (!reads) await new Promise(setImmediate);
  expect(reads).toBeLessThan(20);
  await lists;
  expect(reads).toBeLessThan(110);
});

test("a list of chains leaves others room to read theirs", async () => {
  let reading = 0;
  let most = 0;
  const text = async () => {
    most = Math.max(most, ++reading);
    await new Promise(setImmediate);
    reading--;
    return "{}";
  };
  const files = Array.from({ length: 100 }, (_, n) => ({ path: `/${n}.chain`, name: `${n}.chain`, modified: 1, text }));
  const place = { files: { under: async () => files } } as unknown as Place;
  const request = { method: "GET", route: "chains", query: new URLSearchParams(), body: undefined };
  expect(await answer(place, request)).toMatchObject({ json: { chains: { length: 100 } } });
  expect(most).toBeLessThan(20);
});
