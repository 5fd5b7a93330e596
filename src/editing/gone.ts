import { Chain } from "../chain";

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
