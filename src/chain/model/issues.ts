import type { ChainGraph } from "../types";
import { isPresent, list } from "./text";

/** Takes down an issue: where it is, and its sentence. */
export interface Report {
  error(ref: string | null, message: string): void;
  warning(ref: string | null, message: string): void;
}

/** The entries of a list in a file. Of what should be one and isn't, `problem` is told. */
export function entriesIn(
  value: unknown,
  tell: Report["warning"],
  ref: string | null,
  problem: string,
): readonly unknown[] {
  if (isPresent(value) && !Array.isArray(value)) tell(ref, problem);
  return list(value);
}

export function hasErrors({ issues }: ChainGraph): boolean {
  return issues.some(({ level }) => level === "error");
}
