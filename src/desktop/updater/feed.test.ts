import { generateKeyPairSync, sign } from "node:crypto";
import { Readable } from "node:stream";
import { expect, test } from "vitest";
import {
  answerMost,
  answerRefusal,
  counted,
  FEEDS,
  feedFile,
  feedKey,
  feedSigned,
  type Headers,
  refusal,
} from "./feed";

const pemOf = (key: { export(options: object): string | Buffer }, type: string) =>
  String(key.export({ format: "pem", type }));
const { publicKey, privateKey } = generateKeyPairSync("ed25519");
const rsa = generateKeyPairSync("rsa", { modulusLength: 2048 });

test.each([
  ["nothing", null, null],
  ["an Ed25519 key", pemOf(publicKey, "spki"), { key: expect.anything() }],
  ["its private half", pemOf(privateKey, "pkcs8"), { broken: true }],
  ["another kind of key", pemOf(rsa.publicKey, "spki"), { broken: true }],
  ["no key", "key", { broken: true }],
  ["no text", {}, { broken: true }],
])("%s as the feed's key", (_, pem, read) => {
  expect(feedKey(pem)).toEqual(read);
});

const FEED_TEXT = "version: 1.2.3\r\n# é\n";
const SIGNATURE = sign(null, Buffer.from(FEED_TEXT), privateKey).toString("base64");

test.each([
  [true, "its own signature", FEED_TEXT, `${SIGNATURE}\n`],
  [false, "a text with other line ends", FEED_TEXT.replace("\r", ""), SIGNATURE],
  [false, "one letter more", FEED_TEXT, `A${SIGNATURE}`],
  [false, "web letters", FEED_TEXT, `-_${SIGNATURE.slice(2)}`],
  [false, "no signature", FEED_TEXT, null],
])("%s: a feed with %s is signed", (signed, _, text, signature) => {
  expect(feedSigned(text, signature, feedKey(pemOf(publicKey, "spki")))).toBe(signed);
  expect(feedSigned(text, signature, { broken: true })).toBe(false);
});

const SHA = `${"a".repeat(86)}==`;
const BASE = "https://downloads.example/desktop/corvane/";
const file = (more = {}) => ({ url: "1.2.3/Corvane-Setup.exe", sha512: SHA, size: 5, ...more });
const feed = (more = {}, ...files: object[]) => ({ version: "1.2.3", files: files.length ? files : [file()], ...more });
const at = (url: unknown) => feed({}, file(), file({ url }));

test.each<[reason: string | null, info: unknown]>([
  [null, feed({ stagingPercentage: 5 })],
  [null, at(`${BASE}1.2.3/Corvane-Setup.exe`)],
  ["no update info", []],
  ["a version that isn't x.y.z: 1.02.3", feed({ version: "1.02.3" })],
  ["a version that isn't x.y.z: 1.2.3-beta", feed({ version: "1.2.3-beta" })],
  ["a web installer", feed({ packages: {} })],
  ["no files, or too many", { version: "1.2.3", files: [] }],
  ["no files, or too many", feed({}, ...Array(9).fill(file()))],
  ["a file address that isn't one", at("https://")],
  ["a file address that isn't one", at(undefined)],
  ["a file on another host, or with a query", at("//evil.example/desktop/corvane/1.2.3/Corvane-Setup.exe")],
  ["a file on another host, or with a query", at("1.2.3/Corvane-Setup.exe?")],
  ["a file on another host, or with a query", at(BASE.replace("//", "//ann@"))],
  ["a file outside the feed's folder", at("../latest/viewer/Corvane-Setup.exe")],
  ["a file name that isn't one", at("1.2.3/%E0%A4%A")],
  ["a file outside its version's folder: Corvane-Setup.exe", at("Corvane-Setup.exe")],
  ["a file outside its version's folder: 1.2.2/Corvane-Setup.exe", at("1.2.2/Corvane-Setup.exe")],
  ["a file outside its version's folder: 1.2.3/../Corvane-Setup.exe", at("1.2.3/..%2FCorvane-Setup.exe")],
  ["not this app's installer: Corvane-Viewer-Setup.exe", at("1.2.3/Corvane-Viewer-Setup.exe")],
  ["not this app's installer: corvane-setup.exe", at("1.2.3/corvane-setup.exe")],
  ["a file with no sha512", feed({}, file({ sha512: SHA.slice(1) }))],
  ["a file too big, or of no size: 629145601", feed({}, file({ size: 629145601 }))],
  ["a file too big, or of no size: 0", feed({}, file({ size: 0 }))],
])("the full editor's feed is refused for %s", (reason, info) => {
  expect(refusal(info, BASE, FEEDS.corvane, "win32")).toBe(reason);
});

test.each([
  ["darwin", "Corvane-Viewer-mac-arm64.zip", null, "latest-mac.yml"],
  ["linux", "Corvane-Viewer-linux-arm64.AppImage", null, "latest-linux.yml"],
  ["win32", "1.2.3/Corvane-Viewer-Setup.exe", expect.stringMatching("the feed's folder"), "latest.yml"],
  ["freebsd", "Corvane-Viewer-Setup.exe", "no installer for this system", "latest.yml"],
])("on %s the Viewer's feed names %s: %s", (system, url, reason, name) => {
  const base = "https://downloads.example/desktop/latest/viewer/";
  expect(refusal(feed({}, file({ url })), base, FEEDS.viewer, system)).toEqual(reason);
  expect(feedFile(system)).toBe(name);
});

const SIZES = new Map([["/a.exe", 5_000_000]]);

test.each<[status: number, path: string, headers: Headers, reason: string | null, most: number]>([
  [200, "/a.exe", { "Content-Length": "5000000", "Content-Encoding": " Identity " }, null, 5_000_000],
  [206, "/a.exe", { "content-length": ["100"] }, null, 100],
  [206, "/a.exe", { "content-length": "5000001" }, "a part bigger than the file", 5_000_000],
  [200, "/a.exe", { "content-length": "7" }, "a file of 7 bytes where the feed says 5000000", 7],
  [404, "/a.exe", { "content-length": "5000000" }, "an answer too big (5000000 bytes)", 4_194_304],
  [200, "/b.yml", { "content-length": "4194304" }, null, 4_194_304],
  [302, "/b.yml", {}, "a redirect", 4_194_304],
  [200, "/b.yml", { "content-encoding": ["identity", "gzip"] }, "an answer encoded (gzip)", 4_194_304],
  [
    200,
    "/b.yml",
    { "transfer-encoding": "chunked", "content-length": "5" },
    "an answer sent in pieces (Transfer-Encoding)",
    5,
  ],
  [200, "/b.yml", { "content-length": "5", "Content-Length": "6" }, "an answer with no length, or more than one", 5],
  [200, "/b.yml", { "content-length": "-5" }, "an answer with no length, or more than one", 4_194_304],
])("an answer %i for %s with %j: %s", (status, path, headers, reason, most) => {
  expect(answerRefusal(status, headers, path, SIZES)).toBe(reason);
  expect(answerMost(status, headers, path, SIZES)).toBe(most);
});

test.each([
  ["all of an answer that keeps its word", ["ab", "é"], "abé", 4, []],
  [
    "no byte of the piece that passes the limit, nor of any later one",
    ["abc", "dé", "f"],
    "abc",
    6,
    ["an answer bigger than it may be (past 4 bytes)"],
  ],
])("a reader gets %s", async (_, pieces, read, count, stopped) => {
  const answer = new Readable({ read: () => {} });
  const reasons: string[] = [];
  const bytes = counted(answer, 4, (reason) => reasons.push(reason));
  let got = "";
  let hasEnded = false;
  answer.on("data", (piece) => (got += piece)).on("end", () => (hasEnded = true));
  for (const piece of [...pieces, null]) answer.push(piece);
  await new Promise(setImmediate);
  expect([got, bytes(), reasons, hasEnded]).toEqual([read, count, stopped, stopped.length === 0]);
});
