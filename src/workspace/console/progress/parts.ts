import type { ReplyMessage } from "../../../agent/types";

/** What shows the agent at work. */
export interface ProgressParts {
  readonly progress: ChatProgress;
  readonly notices: Notices;
  readonly taskStrip: TaskStrip;
  readonly marks: WorkingMarks;
}

/** progress.ts: what a reply's work has added to the project. */
export interface ChatProgress {
  progBegin(reply: ReplyMessage): void;
  /** The reply has ended: one more look at its project. Never rejects. */
  progEnd(reply: ReplyMessage): Promise<void>;
  progressTick(): void;
  progressEl(reply: ReplyMessage): HTMLElement;
  replayMap(): void;
}

/** notices.ts: calls the owner while the page is in the background. */
export interface Notices {
  /** True when the owner was called. */
  tell(kind: string, text: string, title?: string): boolean;
  /** Asks leave for notices, once. */
  ask(): void;
}

/** task-strip.ts */
export interface TaskStrip {
  showMenuTask(): Promise<void>;
  /** The `chatAt` of the last look. */
  readonly taskFor: string | null;
}

/** marks.ts: the working card, the chip, and the edge of the window worked on. */
export interface WorkingMarks {
  showWorking(): void;
}
