import { expect, test } from "vitest";
import { loadChainEditing } from "../index";
import { sketch } from "../sketch.fixture";
import type { Fields } from "../types";
import { interestField, sharesField } from "./fields";
import { nextEventId } from "./new-records";
import { annotationAsSeen } from "./seen";
import { targetText } from "./target";

const Chain = await loadChainEditing();

const { eventFrom, annotationSig, targetLinesHere, targetLotCount } = Chain;

test("flat fields become an event, its fields in their own order", () => {
  const flat = { page: 88, book: 512, grantee: "", order: "3", grantor: "Roe", date: "1921-05-02" };
  const given = { ...flat, instrument: { page: 7, ref: 1 } };
  expect(JSON.stringify(eventFrom(given))).toBe(
    '{"date":"1921-05-02","grantor":"Roe","order":3,"instrument":{"page":"88","ref":1,"book":"512"},"kind":"deed","status":"unreviewed"}',
  );
  for (const order of [0, 2.5, "two", true]) expect(() => eventFrom({ order })).toThrow("a whole number from 1");
});

test("Old Style dates set the New Style ones beside them, and must agree with those given", () => {
  const date = "1699/1700-02-10";
  const read = { date: "1700-02-20", old_style: { date } };
  expect(eventFrom({ calendar: "old_style", date })).toMatchObject(read);
  expect(eventFrom({ old_style: { date } })).toMatchObject(read);
  expect(eventFrom({ calendar: "old_style", signed: date }).instrument).toEqual({ signed: "1700-02-20" });
  expect(() => eventFrom({ old_style: { date }, date: "1700-02-21" })).toThrow(
    "The Old Style date 1699/1700-02-10 is 1700-02-20 in the New Style, not 1700-02-21.",
  );
  expect(() => eventFrom({ old_style: date })).toThrow("must be the dates as written");
});

test("shares are read from text or records, and refused where they can't be so", () => {
  expect(sharesField("A: B = 1/2;\n Ben Roe")).toEqual([{ name: "A: B", share: "1/2" }, { name: "Ben Roe" }]);
  expect(sharesField([{ name: " Ann ", share: 0.5, note: 1 }, { name: "Ben" }])[0]).toEqual({
    name: "Ann",
    share: "0.5",
    note: 1,
  });
  expect(interestField(" Ann Roe ")).toEqual({ holder: "Ann Roe" });
  const refused: [value: unknown, message: string][] = [
    [5, "Shares are each grantee and their share"],
    ["Ann=1/2", "List two or more holders"],
    ["Ann=2/3; Ben=1/2", "more than the whole"],
    ["Ann=some; Ben", 'The share "some" (Ann) can\'t be read'],
    ["=1/2; Ben", "Each share needs the name"],
  ];
  for (const [value, message] of refused) expect(() => sharesField(value)).toThrow(message);
});

test("a new deed never takes an id that is held, or that words and findings still name", () => {
  const doc = sketch("Lot_9: 1900 Roe > Day; 1920 Day > Fry");
  expect(nextEventId(doc, "Lot_9")).toBe("lot_93");
  const naming: Fields = {
    asides: [{ id: "lot_93", about: "lot_94" }],
    searches: [{ id: "s1", about: "lot_95" }],
    recitals: [{ id: "r1", event: "lot_96" }],
    current_listings: [{ id: "c1", event: "lot_97" }],
  };
  const target = { kind: "name", role: "grantor", ids: ["lot_98"] };
  doc.events[0]!.documents = [{ path: "a.pdf", annotations: [{ id: "n1", page: 1, target }] }];
  expect(nextEventId({ ...doc, ...naming }, "Lot_9")).toBe("lot_99");
  doc.events[0]!.placed = { basis: "same as", quote: "the same premises", same_as: "lot_93" };
  doc.events[1]!.slips = [{ words: "east side", status: "cured", cured_by: "lot_94" }];
  expect(nextEventId(doc, "Lot_9")).toBe("lot_95");
  expect(nextEventId(doc, "x".repeat(64))).toBe(`${"x".repeat(63)}1`);
});

test("an annotation's canonical text shows any change, and no other order of keys", () => {
  const shown = { id: "n1", quote: "x", page: 2, target: { kind: "line", ids: ["L1"] } };
  const sig = annotationSig(shown);
  expect(sig).toBe('{"id":"n1","page":2,"quote":"x","target":{"ids":["L1"],"kind":"line"}}');
  const check = (annotations: object[], seen: object) => () =>
    annotationAsSeen({ id: "a1" } as never, { annotations } as never, "n1", seen, "delete");
  const seen = { had: true, sig, quote: "x" };
  expect(check([Object.fromEntries(Object.entries(shown).reverse())], seen)).not.toThrow();
  expect(check([{ ...shown, quote: "", note: "" }], seen)).toThrow(
    'Merro changed the annotation you meant to delete (x) on a1 while you were working: it now reads "a marked area"',
  );
  expect(check([shown], { had: false })).toThrow("Merro changed the annotation you meant to delete on a1");
  expect(check([], seen)).toThrow("The annotation you meant to delete (x) isn't on a1 any more");
});

test.each([
  ["Map 12 Lot 4-1", 1],
  ["Map 12 Lot 4-1 and Lot 4-2", 2],
  ["Lots 4 and 5", 2],
  ["Lots C and D", 2],
  ["Lot 4A or lot 4a.", 1],
  ["M12-L4 and M12 L5", 2],
  ["the Lots Lane parcel", 0],
])("%s names %i lots", (words, count) => expect(targetLotCount(words)).toBe(count));

test("a target is one line of 120 characters", () => {
  expect(targetText(" Map 12 \n Lot 4-1 ")).toBe("Map 12 Lot 4-1");
  expect(targetText("🏡".repeat(130))).toBe("🏡".repeat(120));
});

test("a target names lines by id, by map and lot, by name, or by words only one name holds", () => {
  const doc = sketch("A:\nB:\nC:\nD:", {
    A: { name: "Map 12 Lot 4-1" },
    B: { name: "Lot 4-1 on Map 12" },
    C: { name: "The Howe Farm" },
    D: { name: "The Mill Farm" },
  });
  const named = (text: string) => targetLinesHere(doc, text).join();
  expect(["A", "map 012, lot 4-1", "the  HOWE farm", "Howe Farm", "The", "Farm", "12"].map(named)).toEqual([
    "A",
    "A,B",
    "C",
    "C",
    "",
    "",
    "",
  ]);
});
