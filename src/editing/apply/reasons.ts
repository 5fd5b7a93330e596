import { Chain } from "../../chain";
import type { ChainEditDeps } from "../types";

export const OUTSIDE =
  "This chain of title can't be changed here (it lies outside the folder that projects are kept in).";
export const STILL_SAVING = "Still saving the last change.";
export const OTHER_PROJECT =
  "A different project was opened meanwhile, so this wasn't saved. Open the project again to make the change.";

/** Why the open chain can't be changed, or null. */
export function reasonAgainst({ current, readOnly }: ChainEditDeps): string | null {
  const { path, doc, writable } = current() ?? {};
  if (!path || !doc) return "Open a project with a chain of title first (File › New project makes one).";
  const closed = readOnly?.();
  if (closed) return closed;
  if (Chain.isNewerFormat(doc)) {
    return "This chain of title was made by a newer version of Corvane. Update Corvane to change it.";
  }
  return writable === false ? OUTSIDE : null;
}

/** An operation refuses a lot or instrument that the chain doesn't hold: it was there when the form opened. */
export function gone(message: string): string {
  const [, kind, id = ""] = /^No (line|event) "([^"]*)"/.exec(message) ?? [];
  if (!kind) return message;
  const changed =
    "isn't in the chain of title any more: it changed while this form was open (Merro, or another window)";
  return kind === "line"
    ? `${Chain.lotTitle(id)} ${changed}. Nothing was saved. Close this form and start again.`
    : `Instrument ${id} ${changed}, so there's nothing to change. Nothing was saved.`;
}
