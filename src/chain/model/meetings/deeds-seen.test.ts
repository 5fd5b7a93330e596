import { expect, test } from "vitest";
import { fnv1a } from "../../hash";
import { sketch } from "../../sketch.fixture";
import type { EventRecord } from "../../types";
import { deedsSeen } from "./meetings";

const drawn = () => sketch("A: 1900 Roe > Day; 1905 Day > Fry\nB: 1910 Poe > Lee");

test("the digest is taken of one text, to the character", () => {
  const doc = drawn();
  Object.assign(doc.events[1]!, {
    notes: "Read by eye. Source of title recited.\nSearched: recital",
    documents: [{ path: "a.pdf" }, { name: "b" }, null],
    instrument: { page: "1", book: "é\u2028", "10": 1, "9": 2 },
    drawings: [],
    description: "",
  });
  doc.recitals = [{ event: "a2", key: "1/2", quote: "q" }];
  doc.events.reverse();
  const text =
    '[{"date":"1900","description":null,"documents":[],"drawings":null,"grantee":"Day","grantor":"Roe","id":"a1",' +
    '"instrument":{"book":"100","page":"1"},"kind":null,"line":"A","merges":[],"missing":false,"placed":null,"read":false,"recitals":[]},' +
    '{"date":"1905","description":null,"documents":["a.pdf","b",""],"drawings":[],"grantee":"Fry","grantor":"Day","id":"a2",' +
    '"instrument":{"9":2,"10":1,"book":"é\u2028","page":"1"},"kind":null,"line":"A","merges":[],"missing":false,"placed":null,"read":true,' +
    '"recital_records":[["1/2",null,"q"]],"recitals":["Source of title recited."]}]';
  expect(deedsSeen(doc, ["A"])).toBe(fnv1a(text));
});

test.each<[boolean, string, Partial<EventRecord>]>([
  [false, "a status", { status: "verified" }],
  [false, "a grantor note", { grantor_note: "sic" }],
  [false, "a tool's note", { notes: "Searched: recited" }],
  [true, "a reader's note", { notes: "Read by the reader" }],
  [true, "a deed known only from a recital", { status: "missing" }],
  [true, "a party", { grantee: "Day, Jr." }],
  [true, "the lot", { line: "A" }],
])("%s: it changes with %s", (changes, _, more) => {
  const doc = drawn();
  const before = deedsSeen(doc, ["B"]);
  Object.assign(doc.events[2]!, more);
  expect(deedsSeen(doc, ["B"]) !== before).toBe(changes);
});
