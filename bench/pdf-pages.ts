/** Counting the pages of a downloaded PDF, which may come from anywhere and be made to take hours. */
import { deflateSync } from "node:zlib";
import { pdfPages } from "../src/desktop/web/facts";
import { tellWithin, timeOf } from "./shared/figures";

const MOST = 50 * 1024 * 1024;
const MOST_MS = 5000;

/**
 * Zeros shrink about a thousandfold, so many copies fit in one file. Latin-1 keeps each byte as
 * one character, here and when the file is written.
 */
const bomb = deflateSync(Buffer.alloc(65 * 1024 * 1024)).toString("latin1");
const stream = (data: string) => `<</Type/ObjStm>>stream\n${data}endstream `;

await bound("page tree nodes", "/Type/Pages ");
await bound("counts and ends", "/Count 7 >");
await bound("opened dictionaries", "<<");
await bound("closed dictionaries", ">>stream\n");
await bound("object streams without an end", "<</Type/ObjStm>>stream\n");
await bound("small object streams", stream(deflateSync("").toString("latin1")));
await bound("object streams past the budget", stream(bomb));

async function bound(what: string, repeated: string): Promise<void> {
  // The header takes 9 bytes and the rest is whole repeats, so the file never exceeds 50 MiB: a
  // piece of 12 characters fits 4,369,065 times.
  const text = `%PDF-1.7\n${repeated.repeat(Math.floor((MOST - 9) / repeated.length))}`;
  const file = Buffer.from(text, "latin1");
  tellWithin(`50 MiB of ${what}`, await timeOf(() => pdfPages(file)), MOST_MS);
}
