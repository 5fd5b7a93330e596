/** A browser's live picture comes as text in parts, and a large page's is tens of megabytes. */
import { createBlocks } from "../src/agent/browser/blocks";
import { race, tell } from "./shared/figures";

const PART = 65_536;
const MEGABYTE = 1_000_000;

function partsOf(megabytes: number): Uint8Array[] {
  const img = `data:image/png;base64,${"iVBORw0K".repeat((megabytes * MEGABYTE) / 8)}`;
  const bytes = new TextEncoder().encode(`data: ${JSON.stringify({ img, seq: 1 })}\n\n`);
  return Array.from({ length: Math.ceil(bytes.length / PART) }, (_, at) => bytes.subarray(at * PART, (at + 1) * PART));
}

function read(parts: readonly Uint8Array[]): void {
  const decoder = new TextDecoder();
  const blocksIn = createBlocks();
  const blocks = parts.flatMap((part) => blocksIn(decoder.decode(part, { stream: true })));
  if (blocks.length !== 1) throw new Error("The picture didn't come through.");
}

const parts = partsOf(20);
const atOnce = Buffer.concat(parts);
const reading = await race(
  () => read(parts),
  () => JSON.parse(new TextDecoder().decode(atOnce).slice("data: ".length)),
);
// Searching again what came before would take twenty times as long.
tell("A picture of 20 MB in 64 KB parts", reading, "whole", 3);
