import type { ReplyMessage } from "../../agent/types";
import type { Later } from "./context";
import type { ConsoleHost } from "./types";

/** The chat as text, and what the Work window calls its replies. */
export interface Transcript {
  transcriptText(): Promise<string>;
  workLabel(reply: ReplyMessage): string;
}

/** To come. */
export function createTranscript(_host: ConsoleHost, _later: Later): Transcript {
  return {
    transcriptText: async () => "",
    workLabel: () => "Reply",
  };
}
