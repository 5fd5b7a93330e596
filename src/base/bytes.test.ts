import { expect, test } from "vitest";
import { bytesText } from "./bytes";

test("a size is said in its own unit", () => {
  const sizes = [0, 1023, 1024, 1536, 100 * 1024, 1.5 * 2 ** 20, 3000 * 2 ** 40, -1, undefined];
  expect(sizes.map(bytesText)).toEqual(
    ["0 bytes", "1023 bytes", "1.0 KB", "1.5 KB", "100 KB", "1.5 MB", "3000 TB", "?", "?"], //
  );
});
