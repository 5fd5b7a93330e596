import type { TaskContext } from "./parts";

/** What the agent can be asked to start with. */
export const MERRO_TASKS = {
  research: ({ lot }: TaskContext): string =>
    `Research the chain of title of ${lot}: start from the current owner's deed and work back one deed at a time until every line of the lot reaches the deed or plan that created it. Record each instrument, attach its document, and annotate its names and description.`,
  check: (_: TaskContext): string =>
    "Check this project's chain of title and map: gaps between instruments, missing documents, names that don't match from deed to deed, annotations whose words or map features are missing. Report what you find, and change nothing without asking.",
} as const;

/** Files the selected deed in one step. */
export const FILE_DEED = ({ event }: TaskContext): string =>
  `Find the record of instrument ${event} at the registry (by book and page, or by the parties and date), download the original, and file it in one deed card: attached to ${event}, its description drawn on the map, and its calls and names annotated.`;
