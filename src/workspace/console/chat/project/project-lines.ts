import { CorvaneJobWords } from "../../../../agent/replies";
import type { AnyJob } from "../../../../agent/types";
import { counted, listOf, recordOf } from "../../../../base";
import { Chain, hasBegun } from "../../../../chain";
import type { ChainDoc, ChainGraph, EventNode } from "../../../../chain/types";

/** What is open in the workspace at one moment. */
export interface OpenProject {
  map: { path: string; title: string; hasLots: boolean } | null;
  chain: { path: string | null; doc: ChainDoc | null; graph: ChainGraph | null };
  timeline: number | null;
  selected: EventNode | null;
  /** The document in the viewer: its place among the selected instrument's. */
  document: { place: number; pages: number } | null;
  units: { summary: string; projects: string; annotate: string };
  job: AnyJob | null;
}

export const NO_PROJECT =
  "No project is open: make one for this work (corvane new-project) and open it, before you research.";

/** The open project as the agent is told of it: one line for each thing that is there. */
export function projectLines(open: OpenProject): string[] {
  const { map, chain, selected, units, job } = open;
  if (!map) return [NO_PROJECT];
  const { graph } = chain;
  const isEmpty = !map.hasLots && !graph?.events.size;
  return [
    `Project: ${map.title || "(untitled)"}`,
    `Map: ${map.path}`,
    chain.path && `Chain of title: ${chain.path}${chain.doc ? ` (rev ${chain.doc.rev})` : ""}`,
    isEmpty && "This project is empty: it is this job's project, whatever its name. Work in it; don't make another.",
    graph && lotsLine(graph),
    graph && open.timeline !== null && timelineLine(graph, open.timeline),
    job && CorvaneJobWords.merroLine(job),
    selected && instrumentLine(selected),
    selected && open.document && documentLine(selected, open.document),
    `Units shown: ${units.summary}${units.projects && ` (the project's: ${units.projects})`}`,
    units.annotate &&
      `Auto-annotate measurements: on. Note each measurement in the documents in every unit shown (${units.annotate}).`,
  ].filter((line): line is string => !!line);
}

function lotsLine({ lines, order, events }: ChainGraph): string {
  const lots = order.map((id) => {
    const { name, from } = lines.get(id)!;
    return from ? `${name} (from ${from})` : name;
  });
  return `Lots: ${lots.join(", ") || "none yet"}; ${counted(events.size, "instrument")}`;
}

function timelineLine(graph: ChainGraph, date: number): string {
  const standing = Chain.checkout(graph, date).map(
    ({ label, owner }) => `${Chain.lotTitle(label, true)} (${owner || "owner unknown"})`,
  );
  const none = hasBegun(graph, date) ? "every lot has ended" : "before the first instrument";
  return `Timeline at ${Chain.keyToDate(date)}: ${standing.join(", ") || none}`;
}

function instrumentLine({ id, date, src }: EventNode): string {
  const { instrument, kind, grantor, grantee, status } = src;
  const { type, book, page } = recordOf(instrument);
  const oldStyle = src.old_style ? ` (${Chain.dateText(src, "date")})` : "";
  const recorded = book && page ? `, Book ${book} Page ${page}` : "";
  const parties = `${grantor || "?"} to ${grantee || "?"}`;
  return `Selected instrument: ${id}, ${date}${oldStyle}, ${type || kind || "deed"}, ${parties}${recorded}, ${status || "unreviewed"}`;
}

function documentLine({ src }: EventNode, { place, pages }: { place: number; pages: number }): string {
  const { label } = recordOf(listOf(src.documents)[place]);
  return `Open document: ${label || "(unnamed)"}, ${counted(pages, "page")}`;
}

const INSTRUCTIONS =
  "Work in these files with your Corvane tools, and find the records through the localization section (/opt/data/MERROFILES/localization: its docs/MERRO_GUIDE.md first). Leave what you add unreviewed: I verify it. To show me something in Corvane, add a CORVANE: line (the corvane-app skill).";

/** A task that the page sends by itself: all of it, and what the chat shows as the owner's words. */
export function taskText(task: string, extra: string, context: readonly string[]): { text: string; shown: string } {
  const words = [
    "Merro, here's a task in this Corvane project.",
    task && `Task: ${task}`,
    extra && `${task ? "Also" : "Task"}: ${extra}`,
  ];
  const lines = [...words, "", "Open in Corvane:", ...context.map((line) => `- ${line}`), "", INSTRUCTIONS];
  // Of empty lines that follow one another the first stays.
  const text = lines.filter((line, place) => line || (place > 0 && lines[place - 1])).join("\n");
  return { text, shown: words.filter(Boolean).join("\n") };
}
