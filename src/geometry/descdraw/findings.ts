import type { DrawingIssue } from "./drawing-types";

/** Takes down what is wrong with a drawing, in the order it is found. */
export interface Findings {
  issues: DrawingIssue[];
  error(ref: unknown, message: string): void;
  warning(ref: unknown, message: string): void;
  info(ref: unknown, message: string): void;
}

export function takeFindings(): Findings {
  const issues: DrawingIssue[] = [];
  // A figure's id stands as the file has it, whatever its type.
  const add = (level: DrawingIssue["level"]) => (ref: unknown, message: string) => {
    issues.push({ level, ref: (ref || null) as DrawingIssue["ref"], message });
  };
  return { issues, error: add("error"), warning: add("warning"), info: add("info") };
}
