import { type Region, renderRegion } from "../finders/mask";
import { isWhole } from "../trust";
import type { FinderOptions, FinderResult, FoundScale, SheetSource } from "../types";
import { parseWrittenScale, unitFeet } from "../written-scale";
import { measureArrow } from "./arrow";
import { measureBar, unread, withLabels, withoutSpecks } from "./bar";
import { OVERVIEW_PROMPT, SCALE_PROMPT } from "./prompts";
import { ask, canSee } from "./reading";
import { boxToRect, overviewRes } from "./regions";

/**
 * Reads a sheet's scale and north, and changes nothing. An image reading, where there is one, says roughly where they are
 * and what is written there; the pixels say exactly. Without it the bar alone is found, and its labels are the user's.
 */
export async function run(source: SheetSource, options?: FinderOptions): Promise<FinderResult> {
  const whole = await source.readWhole?.();
  try {
    return await read(whole ? { ...source, img: whole } : source, options);
  } finally {
    whole?.close();
  }
}

async function read(source: SheetSource, { sample, signal, onStep }: FinderOptions = {}): Promise<FinderResult> {
  const result: FinderResult = { north: null, scale: null, written: null, notes: [], usedClaude: false };
  const { notes } = result;
  const reader = (await canSee(sample)) ? sample! : null;
  let seen: Seen = { arrow: null, bar: null };
  if (reader) {
    onStep?.("Looking over the whole sheet…");
    const answer = await lookOver();
    result.usedClaude = true;
    result.written = parseWrittenScale(answer.writtenScale);
    seen = { arrow: placeOf(answer.northArrow, 0.6, 0.03), bar: placeOf(answer.scaleBar, 0.35, 0.02) };
    if (!seen.arrow) notes.push("The AI didn't see a north arrow on the sheet.");
    if (!seen.bar) notes.push("The AI didn't see a scale bar on the sheet.");
  }

  onStep?.("Measuring the scale bar…");
  const measured = await measureBar(source, seen.bar, signal);
  if (measured) {
    result.scale = unread(measured);
    if (reader) await readLabels();
  } else notes.push("No scale bar found.");

  if (reader && seen.arrow) {
    onStep?.("Measuring the north arrow…");
    result.north = await measureArrow(source, seen.arrow, reader, signal);
    if (!result.north) notes.push("The AI couldn't read the north arrow in the close-up.");
    else if (result.north.textNote) notes.push(result.north.textNote);
  }
  return result;

  async function lookOver(): Promise<Record<string, unknown>> {
    const raster = await renderRegion(source, wholeOf(source), overviewRes(source), signal);
    return (await ask(reader!, OVERVIEW_PROMPT(raster.width, raster.height), raster, signal)) ?? {};
  }

  function placeOf(found: unknown, pad: number, least: number): Region | null {
    return boxToRect((found as { box?: unknown } | null | undefined)?.box, wholeOf(source), pad, least);
  }

  async function readLabels(): Promise<void> {
    onStep?.("Reading the scale labels…");
    const answer = await ask(reader!, SCALE_PROMPT, result.scale!.canvas, signal);
    if (!answer) return;
    if (answer.found !== false && Array.isArray(answer.labels)) {
      const scale = withLabels(result.scale!, answer);
      result.scale = (scale.fit && !isWhole(scale) && (await readAgain(scale, answer))) || scale;
      const { unit } = scale;
      if (unitFeet(unit!) === null) notes.push(`Unknown scale unit "${unit}".`);
    }
    result.written ??= parseWrittenScale(answer.writtenScale);
  }

  /** Where the labels don't all stand on an edge, specks may have hidden some. */
  async function readAgain(seen: FoundScale, answer: Record<string, unknown>): Promise<FoundScale | null> {
    const scale = withLabels(await withoutSpecks(seen, signal), answer);
    return isWhole(scale) ? scale : null;
  }
}

interface Seen {
  arrow: Region | null;
  bar: Region | null;
}

const wholeOf = ({ w, h }: SheetSource): Region => ({ x: 0, y: 0, w, h });
