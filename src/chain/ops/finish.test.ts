import { expect, test } from "vitest";
import { loadChainEditing } from "../index";
import { sketch } from "../sketch.fixture";
import type { ChainDoc } from "../types";
import { clone } from "./clone";
import { finish } from "./finish";

const Chain = await loadChainEditing();

const { ops } = Chain;

test("a change is numbered and logged, and raises the format only as far as the chain needs", () => {
  const raised = (chain: string, more = {}) =>
    finish({ ...sketch("A: 1900 Roe > Day"), chain, ...more }, "add", "…").doc.chain;
  expect(raised("0.4")).toBe("0.4");
  expect(raised("0.4", { target: "Lot 1" })).toBe("0.12");
  expect(raised("0.20", { target: "Lot 1" })).toBe("0.20");

  const doc = sketch("A: 1900 Roe > Day");
  delete doc.rev;
  delete doc.revisions;
  const at = "2026-01-05T14:03:07.250Z";
  expect(finish(doc, "add", "Added", "", { at, park: 1 }).doc).toMatchObject({ rev: 1, revisions: [{}] });
  expect(JSON.stringify(doc.revisions![0])).toBe(
    `{"rev":1,"at":"${at}","by":"merro","op":"add","summary":"Added","park":1}`,
  );
});

test("every error of the whole chain refuses a change, and a newer format refuses them all", () => {
  const broken = sketch("A: 1900 Roe > Day", { a1: { date: "19" } });
  broken.revisions = 5 as never;
  const wrong = {
    ...sketch("A: 1900 Roe > Day"),
    events: [{ id: "x", line: "Z", date: "1900" }, { id: "x!" }],
  } as ChainDoc;
  expect(() => finish(broken, "add", "")).toThrow('Refused, the result would be invalid: "revisions" must be a list.');
  expect(() => finish(wrong, "add", "")).toThrow(/: event x: Line "Z" does not exist\. \| event x!: Event ids/);
  const { events: _events, ...cut } = sketch("A: 1900 Roe > Day");
  expect(() => ops.add(cut as ChainDoc, { line: "A", date: "1900" })).toThrow('invalid: "events" must be a list.');
  expect(() => ops.lineAdd({ ...sketch("A: 1900 Roe > Day"), chain: "1.0" }, { id: "B" })).toThrow(
    "made by a newer version of Corvane (format 1.0)",
  );
  expect(() => ops.lineAdd({ chain: "1.0", lots: [] } as never, { id: "B" })).toThrow("made by a newer version");
});

test("a note line's key is the one a project's export works out", () => {
  expect(["abc", "  abc ", "a", "é"].map(Chain.noteKey)).toEqual(["1a47e90b", "1a47e90b", "e40c292c", "6c0b6c44"]);
});

test("new notes count by their words, and settle work only by a ruling's line", () => {
  expect(Chain.noteWords("Searched: Book 12, page 4.")).toBe("12 4 book page searched");
  const ruling = "Meeting ruled out: Book 1 Page 2 (another farm)";
  expect(Chain.notesProgress("", `Read it.\n${ruling}`)).toBe(true);
  expect(Chain.notesProgress("meeting RULED out book 1 page 2: another farm", ruling)).toBe(false);
  expect(Chain.notesProgress("", "Searched: Book 12")).toBe(false);
});

test("each note line keeps its first writer, wherever the line goes", () => {
  const { noteKey, stampNoteAuthors } = Chain;
  const credits = (doc: ChainDoc, id: string) => doc.events.find((event) => event.id === id)?.note_by;
  const before = sketch("A: 1900 Roe > Day; 1920 Day > Fry", {
    a1: { notes: "old\nmoved\nread", note_by: { [noteKey("moved")]: "user", [noteKey("read")]: "helper:1" } },
  });
  const after = clone(before);
  after.events[0]!.notes = "old\nread\nnew";
  after.events[1]!.notes = "moved\nread";
  stampNoteAuthors(before, after, "helper:7");
  expect(credits(after, "a1")).toEqual({ [noteKey("read")]: "helper:1", [noteKey("new")]: "helper:7" });
  // The first deed still holds "read", so here it was written anew.
  expect(credits(after, "a2")).toEqual({ [noteKey("moved")]: "user", [noteKey("read")]: "helper:7" });

  const twice = stampNoteAuthors(before, clone(after), "helper:7");
  expect(twice).toEqual(after);
  after.events[0]!.notes = "";
  expect(credits(stampNoteAuthors(before, after, "user"), "a1")).toBeUndefined();
});

test("a second deed on a page tags the notes about the first, which keep their writer", () => {
  const about = (key: string) => `  Meeting parked: Book 210 Page ${key} (open: $& why; waiting on: it)`;
  const parked = about("33");
  const doc = sketch("A: 1900 Roe > Day\nB: 1910 Poe > Fry\nC: 1920 Fry > Lee", {
    a1: { instrument: { book: "210", page: "33", number: "17" } },
    b1: { notes: `${parked}\n${about("330")}`, note_by: { [Chain.noteKey(parked)]: "helper:1" } },
  });
  const deed = { date: "1930", grantor: "Orr", grantee: "Ames", book: "210", page: "33", by: "user" };
  const tagged = about("33 [instrument 17]");

  for (const change of [ops.add(doc, { ...deed, line: "C" }), ops.merge(doc, { ...deed, into: "C", from: "A" })]) {
    const held = change.doc.events[1]!;
    expect(held.notes).toBe(`${tagged}\n${about("330")}`);
    expect(held.note_by![Chain.noteKey(tagged)]).toBe("helper:1");
  }
});
