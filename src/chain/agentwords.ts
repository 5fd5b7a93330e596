/** How messages name the research agent's commands. The tools themselves stand outside; their names are chosen here once. */

/** The chain on the command line: `corvane-chain amend <file> --event <id> …`. */
export const CHAIN_COMMAND = "corvane-chain";
/** Files a deed's card. */
export const DEED_TOOL = "deed-card";
/** Files and reads the text of a document's pages. */
export const TEXT_TOOL = "deed-text";

/** The gap tool: what a chain still lacks, and the only writer of searches and settlings. */
export const GAP_TOOL = "title-gaps";
export const GAP_TOOL_FILE = "title-gaps.mjs";
export const READINGS_TOOL_FILE = "deed-readings.mjs";
/** Where the gap tool stands when it isn't beside the chain's own code, from the agent's home folder. */
export const SKILL_FOLDER = ".merro/skills/chain-of-title";

export const SEARCH_COMMAND = `${GAP_TOOL} search`;
export const RECITAL_COMMAND = `${GAP_TOOL} recital`;
export const EXPLAIN_COMMAND = `${GAP_TOOL} explain`;
export const CURRENT_COMMAND = `${GAP_TOOL} current`;
/** Settles an exception or a slip. */
export const SETTLE_COMMAND = `${GAP_TOOL} settle`;
/** Waits until something the agent asked for has come. */
export const WAIT_COMMAND = `${GAP_TOOL} wait`;

/** Takes a settling back, by the finding's key. */
export function reopenCommand(key: string): string {
  return `${SETTLE_COMMAND} --reopen "${key}" --why "<why>"`;
}
