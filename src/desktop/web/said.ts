import { recordOf } from "../../base";
import type { ShellAnswer } from "../../base/types";
import { tried } from "../tried";

/** The words of a server that refused, or none. */
export function said(answer: ShellAnswer): string {
  const { error } = recordOf(parsedText(answer));
  return typeof error === "string" ? error.slice(0, 300) : "";
}

/** What an answer's text holds as JSON; null when it isn't. */
export const parsedText = ({ text }: ShellAnswer): unknown => tried(() => JSON.parse(text ?? ""), null);
