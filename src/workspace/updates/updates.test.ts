import { expect, test } from "vitest";
import { ownNotes } from "./notes";
import { updateVersion } from "./words";

test.each([
  ["beta 2.4 is out", false],
  ["Corvane 3.2.7 reads scans", true],
  ["Since 3.2.6 lots have names", false],
  ["v3.2.7: a faster map", true],
  ["Deeds of 12.5 acres open", true],
  ["improve 2.4 times", true],
  ["The map prints", true],
  ["  ", false],
])("the notes of 3.2.7 hold %o: %s", (note, isOwn) => {
  expect(ownNotes({ version: "v3.2.7", notes: [note] })).toEqual(isOwn ? [note] : []);
});

test.each([
  ["3.2.8", "3.2.8"],
  ["3.2", ""],
  ["v3.2.8", ""],
  ["3.2.8-beta", ""],
  [328, ""],
])("%o is offered as %o", (said, offered) => expect(updateVersion(said)).toBe(offered));
