import { Chain } from "../../chain";
import type { EventRecord, OldStyle } from "../../chain/types";

const MONTHS = "January February March April May June July August September October November December".split(" ");

/** "14 March 1952", and "10 February 1699/1700 O.S." where the deed's own date was an Old Style one. */
export function longDate(date: unknown, { old_style }: EventRecord, field: keyof OldStyle & string): string {
  const old = Chain.parseOldStyle(old_style?.[field]);
  const text = old?.text ?? String(date ?? "");
  const parts = /^(\d{4}(?:\/\d{2,4})?)(?:-(\d\d))?(?:-(\d\d))?$/.exec(text);
  if (!parts) return String(date ?? "");
  const [, year, month, day] = parts;
  return [day && Number(day), month && MONTHS[Number(month) - 1], year, old && "O.S."].filter(Boolean).join(" ");
}
