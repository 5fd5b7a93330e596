/** Where two lots' histories meet, and what was decided about it. */

export interface Park {
  lot: string;
  held_by: string;
  from: string;
  rev: number;
  at: string;
  waiting_on: string;
  why: string;
  note: string;
}

export type SetAside = Omit<Park, "why" | "note">;

interface MeetingBase {
  /** False on a meeting that never holds other work up. */
  holds?: false;
  set_aside?: { waiting_on: string; rev: number };
}

export interface SharedMeeting extends MeetingBase {
  kind: "shared";
  book: string;
  page: string;
  date: string;
  grantor: string;
  grantee: string;
  events: string[];
  lines: string[];
  join: string;
  rule_out: string;
  aside: string;
}

export interface CheckMeeting extends MeetingBase {
  kind: "check";
  book: string;
  page: string;
  date: string;
  events: string[];
  lines: string[];
  parties: string[];
  why: string;
}

export interface GrantorMeeting extends MeetingBase {
  kind: "grantor";
  grantor: string;
  date: string;
  lot: string;
  first: string;
  from: string;
  held_by: string;
  held_date: string;
  join?: string;
  rule_out: string;
  aside: string;
  evidence: string;
  /** Whom the grantor acted for, where that is who held the land. */
  through?: string;
  /** The surname by which alone the grantor is taken for the holder. */
  family?: string;
  parity?: string;
  conflict?: string[];
  unread?: string[];
  also_conveyed?: string[];
  note?: string;
  gone?: string;
  farther?: true;
  nearer?: string;
}

export interface MergeMeeting extends MeetingBase {
  kind: "merge";
  whole?: true;
  grantor: string;
  date: string;
  lot: string;
  at: string;
  from: string;
  held_by: string;
  held_date: string;
  note: string;
  join?: string;
  rule_out: string;
  aside?: string;
  evidence: string;
}

export interface SideMeeting extends MeetingBase {
  kind: "side";
  holds: false;
  line: string;
  lines: string[];
  street: string;
  events: string[];
  lot_side?: { side: string; source: string };
  rule_out: string;
  why: string;
}

export type Meeting = SharedMeeting | CheckMeeting | GrantorMeeting | MergeMeeting | SideMeeting;
