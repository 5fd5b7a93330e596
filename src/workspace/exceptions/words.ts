/** A clause of a deed that keeps land out of its grant, as the firm's server read it. */
import { counted } from "../../base";
export interface ExceptionRow {
  /** The deed's instrument, and its name as the server words it. */
  event: string;
  deed?: string;
  /** The clause's own, in the chain. */
  key: string;
  words: string;
  kind: string;
  line?: string;
  /** How it stands for the target lot: "open", "outside", "inside", or "none" where it is read as no exception. */
  status: string;
  why?: string;
  /** Why it is none. */
  none?: string;
  none_by?: string;
  /** It still stands in the way. */
  blocking?: boolean;
  /** Its words weren't found on the deed's own pages. */
  unconfirmed?: boolean;
}

export const deedOf = ({ deed, event }: Pick<ExceptionRow, "deed" | "event">): string => deed || event;

export const kindOf = ({ kind }: Pick<ExceptionRow, "kind">): string =>
  kind === "reservation" ? "Reservation" : "Exception";

const STANDING = new Map([
  ["open", "Not yet settled for the target"],
  ["outside", "The target lies outside it"],
  ["inside", "The target lies inside it"],
]);

/** How the clause stands, and why. */
export function standingOf(row: ExceptionRow): string {
  const { status, why, none, none_by } = row;
  if (status === "none") {
    const who = none_by === "user" ? "You marked this" : "Read";
    return `${who} as no ${kindOf(row).toLowerCase()}: ${none ?? ""}`;
  }
  return (STANDING.get(status) ?? status) + (why ? `: ${why}` : "");
}

/** The boxes that offer to mark the same words in other deeds too. */
export function alsoHere(rows: readonly Pick<ExceptionRow, "deed" | "event">[]): string {
  return `Also mark the same words in ${counted(rows.length, "other deed")} of this lot: ${namesOf(rows)}`;
}

export function alsoElsewhere(rows: readonly Pick<ExceptionRow, "deed" | "event">[]): string {
  return `Also in ${counted(rows.length, "deed")} of other lots: ${namesOf(rows)}`;
}

const NAMED = 4;

function namesOf(rows: readonly Pick<ExceptionRow, "deed" | "event">[]): string {
  const more = rows.length - NAMED;
  const names = rows.slice(0, NAMED).map(deedOf);
  return names.join("; ") + (more > 0 ? `; and ${more} more` : "");
}
