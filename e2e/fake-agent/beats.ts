import type { AccountLine, ChatChunk, JobRecord } from "../../src/agent/types";

/**
 * What the stand-in's agent does, one beat after the other: it says a chunk, changes its job, or waits (a number of
 * milliseconds, or until a test lets it go on).
 */
export type Beat = ChatChunk | { job: Partial<JobRecord> } | number | Promise<unknown>;

export const words = (content: string): ChatChunk => ({ choices: [{ delta: { content } }] });
export const reasoning = (text: string): ChatChunk => ({ choices: [{ delta: { reasoning_content: text } }] });

/** A step that began; the same id again, with `done`, ends it. */
export const step = (id: string, kind: string, text: string, done = false): ChatChunk => ({
  corvane_step: { id, kind, text, icon: ICONS[kind] ?? "·", status: done ? "completed" : "running" },
});

export const account = (steps: number, seconds: number, ...lines: AccountLine[]): ChatChunk => ({
  corvane_account: { at: now(), steps, seconds, lines },
});

/** The job's next turn begins. */
export const turn = (number: number): Beat => ({ job: { status: "working", turns: number } });

/** The job waits for its owner: with a question, or a pause. */
export const waits = (why: Partial<JobRecord>): Beat => ({ job: { status: "waiting", ...why } });
export const done = (summary: string): Beat => ({ job: { status: "done", summary } });

export const now = (): number => Math.floor(Date.now() / 1000);

const ICONS: Record<string, string> = { search: "⌕", read: "▤", draw: "✎", draft: "✎", record: "⛓", think: "…" };
