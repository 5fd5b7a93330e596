import type { ChainGraph } from "../types";

/** Takes down an issue: where it is, and its sentence. */
export interface Report {
  error(ref: string | null, message: string): void;
  warning(ref: string | null, message: string): void;
}

export function hasErrors({ issues }: ChainGraph): boolean {
  return issues.some(({ level }) => level === "error");
}
