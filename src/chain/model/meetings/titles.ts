/**
 * Which lots are of one title: one was carved out of the other, through any lots between, or merged into it. Read from the
 * document and not from its graph, so that splits and merges the graph refused still count.
 */
import { isRecord } from "../../../base";
import type { ChainDoc } from "../../types";
import { addTo } from "../groups";
import { landReader } from "../land-sources";
import { list, textOf } from "../text";

export type Related = (a: unknown, b: unknown) => boolean;

export function linesRelated(doc: ChainDoc, a: string, b: string): boolean {
  return titleReader(doc)(a, b);
}

/** `linesRelated` for many pairs of one document's lines. */
export function titleReader(doc: ChainDoc): Related {
  const landOf = landReader(doc);
  const merges = mergesOf(doc);
  const merged = (land: ReadonlySet<string>, other: ReadonlySet<string>) =>
    [...land].some((line) => merges.get(line)?.some((into) => other.has(into)));

  return (a, b) => {
    const [one, other] = [textOf(a), textOf(b)];
    if (one === other) return true;
    const [land, otherLand] = [landOf(one), landOf(other)];
    return land.has(other) || otherLand.has(one) || merged(land, otherLand) || merged(otherLand, land);
  };
}

/** By line, the lines that merge into it. */
function mergesOf(doc: ChainDoc): Map<string, string[]> {
  const merges = new Map<string, string[]>();
  for (const event of list(doc.events)) {
    if (!isRecord(event)) continue;
    const line = textOf(event.line);
    for (const merged of list(event.merges)) addTo(merges, line, textOf(merged));
  }
  return merges;
}
