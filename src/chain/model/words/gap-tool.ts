/** The agent's gap tool, where the chain runs beside it; in the page there is none. */
import { GAP_TOOL_FILE, SKILL_FOLDER } from "../../agentwords";
import { host, ownFolder } from "../../host";
import type { ChainDoc, EventRecord, Fields, RecitalFound } from "../../types";

export interface GapTool {
  ownRecitals(
    file: string | null,
    doc: ChainDoc,
    lineId: string,
    heldId: string,
    options: { text: string[] },
  ): RecitalFound[];
  ownWords?(file: string | null, doc: ChainDoc, eventIds: string[], options: Fields): unknown[];
  quoteInTexts?(texts: readonly unknown[], quote: string): boolean;
  analyze?(file: string, options: { text: string[]; doc: ChainDoc }): { exceptions: Fields[]; target_lines: string[] };
  eventKeys?(event: EventRecord): string[];
  findCitations?(text: string): { key: string }[];
  deedTexts?(file: string, options: { text: string[] }): { events: Record<string, Fields[]> };
}

export function skillGaps(): GapTool | null {
  const machine = host();
  if (!machine) return null;
  for (const folder of toolFolders()) {
    const file = machine.path.join(folder, GAP_TOOL_FILE);
    if (!machine.fs.existsSync(file)) continue;
    try {
      const tool = machine.load(file);
      if (typeof tool.ownRecitals === "function") return tool as unknown as GapTool;
    } catch {
      // A tool that can't be loaded counts as absent.
    }
  }
  return null;
}

/**
 * The tool runs as code, so it comes from fixed places alone. The home folder is the account's own: the environment's
 * could be set to any folder.
 */
function toolFolders(): string[] {
  const folders: string[] = [];
  const own = ownFolder();
  if (own) folders.push(own);
  try {
    folders.push(`${globalThis.process.getBuiltinModule("node:os").userInfo().homedir}/${SKILL_FOLDER}`);
  } catch {
    // An account without a home has no skills.
  }
  return folders;
}
