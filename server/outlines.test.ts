import { expect, test } from "vitest";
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
