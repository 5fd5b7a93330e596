/**
 * Which lots are of one title: one was carved out of the other, through any lots between, or merged into it. Read from the
 * document and not from its graph, so that splits and merges the graph refused still count.
 */
import type { ChainDoc } from "../../types";
import { isRecord, list, textOf } from "../text";

export type Related = (a: unknown, b: unknown) => boolean;

export function linesRelated(doc: ChainDoc, a: string, b: string): boolean {
  return titleReader(doc)(a, b);
}

/** `linesRelated` for many pairs of one document's lines. */
export function titleReader(doc: ChainDoc): Related {
  const sources = new Map<string, string>();
  for (const line of list(doc.lines)) {
    if (isRecord(line) && !sources.has(textOf(line.id))) sources.set(textOf(line.id), textOf(line.from));
  }
  const merges = mergesOf(doc);
  const known = new Map<string, Set<string>>();

  /** The line and every line it came from. */
  const titleOf = (id: string) => {
    let title = known.get(id);
    if (title) return title;
    title = new Set<string>();
    for (let at = id; at && !title.has(at); at = sources.get(at) ?? "") title.add(at);
    known.set(id, title);
    return title;
  };
  const merged = (title: Set<string>, other: Set<string>) =>
    [...title].some((line) => merges.get(line)?.some((into) => other.has(into)));

  return (a, b) => {
    const [one, other] = [textOf(a), textOf(b)];
    if (one === other) return true;
    const [title, otherTitle] = [titleOf(one), titleOf(other)];
    return title.has(other) || otherTitle.has(one) || merged(title, otherTitle) || merged(otherTitle, title);
  };
}

/** By line, the lines that merge into it. */
function mergesOf(doc: ChainDoc): Map<string, string[]> {
  const merges = new Map<string, string[]>();
  for (const event of list(doc.events)) {
    if (!isRecord(event) || list(event.merges).length === 0) continue;
    const line = textOf(event.line);
    merges.set(line, [...(merges.get(line) ?? []), ...list(event.merges).map(textOf)]);
  }
  return merges;
}
