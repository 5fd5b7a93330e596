import { expect, test } from "vitest";
import { textFile } from "../../../base";
import { exportScrubber } from "../scrub";
import { bytesIn } from "./encoding";
import { formOf } from "./forms";

const scrub = exportScrubber(["Mill Lot"]);
const scrubbed = (name: string, text: string) => formOf(name)!(text, scrub);
const SCAN = "C:\\Users\\ann\\deed.pdf";

test.each([
  ["in Windows' letters", [...Buffer.from("12° pass: x1y2z3, Jos\xe9", "latin1")]],
  ["in UTF-16 with its mark", [0xff, 0xfe, ...Buffer.from("12° pass: x1y2z3, José", "utf16le")]],
  ["in UTF-16 without one", [...Buffer.from("12° pass: x1y2z3, José", "utf16le")]],
  ["in UTF-8", [...Buffer.from("12° pass: x1y2z3, José")]],
])("a text %s loses its secrets and keeps its encoding", (_, bytes) => {
  const { text, encoding } = textFile(Uint8Array.from(bytes));
  const plain = textFile(bytesIn(encoding, scrubbed("a.csv", text))).text;
  expect(plain.replace("\uFEFF", "")).toBe("12° pass: (removed), José");
  expect([...bytesIn(encoding, text)]).toEqual(bytes);
});

const rtf = (words: string) => `{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}}\\pard ${words}\\par Next\\par}`;
const dxf = (entity: string, words: string) => `  0\r\n${entity}\r\n  5\r\n1/2\r\n  1\r\n${words}\r\n  0\r\nEOF\r\n`;

test.each([
  [
    "a.json",
    '{"at":1.50,"password":"hunter","s":"C:\\\\Users\\\\ann\\\\deed.pdf\\nx"}',
    '{"at":1.50,"password":"(removed)","s":"deed.pdf\\nx"}',
  ],
  ["a.pnezd", `1,500,500,,${SCAN}`, "1,500,500,,deed.pdf"],
  ["a.xml", `<a>${SCAN}</a><i>;base64,AA+//b/c/d+a/b.pdf</i>`, "<a>deed.pdf</a><i>;base64,AA+//b/c/d+a/b.pdf</i>"],
  ["a.rtf", rtf("See C:\\\\Users\\\\ann\\\\deed.pdf, {\\b Jos\\'e9}"), rtf("See deed.pdf, {\\b Jos\\'e9}")],
  ["a.rtf", rtf("See C:\\\\Users\\\\{\\b ann}\\\\deed.pdf"), rtf("See deed.pdf{\\b }")],
  ["a.dxf", dxf("TEXT", `${SCAN} by Mill Lot`), dxf("TEXT", "deed.pdf by Mill Lot")],
  [
    "a.dxf",
    `999\nserver login jhowe password: hunter2\n${dxf("TEXT", `FTP password: hunter2, ${SCAN}`)}`,
    `999\nserver login jhowe password: (removed)\n${dxf("TEXT", "FTP password: (removed), deed.pdf")}`,
  ],
  [
    "a.dxf",
    dxf("MTEXT", "{\\fArial|b0;\\C1;\\H2x;C:\\\\Users\\\\ann\\\\a.pdf}"),
    dxf("MTEXT", "{\\fArial|b0;\\C1;\\H2x;a.pdf}"),
  ],
])("%s keeps its form: %s", (name, text, plain) => {
  expect(scrubbed(name, text)).toBe(plain);
});

test.each([
  ["a.dxf", dxf("MTEXT", "150.00' \\PTHENCE N 45\\U+00B0 E\\PTO A PIN\\P\\PAND \\S1/2;")],
  ["a.rtf", rtf("\\u8217?Tis \\{so\\}\\tab\\i a/b\\i0 ")],
  ["a.json", '{"a":"\\u00e9\\u00e8\\u00ea", "b":"\\n\\t\\tx"}'],
])("the codes of %s are no folders: %s", (name, text) => {
  expect(scrubbed(name, text)).toBe(text);
});

test("a deed's drawing keeps whatever its lines are drawn from", () => {
  const call = { text: "~ten rods", bearing: { text: "N ~east" }, distance: { text: "ten rods ~half" } };
  const drawing = { units: "~x", lines: [{ id: "~a", from: "~b", call }], figures: [{ id: "~f", lines: ["~a"] }] };
  const noted = (note: string) => JSON.stringify({ ...drawing, points: [{ id: "~b", notes: note }] });
  expect(JSON.parse(scrubbed("a.descdraw", `\uFEFF${noted(`From ${SCAN}`)}`))).toEqual(
    JSON.parse(noted("From deed.pdf")),
  );
});
