import { askedByName } from "../page/search-words";
import { isBirthday, isPersons } from "../page/values";
import { turned } from "./dates";
import { isPlain } from "./plain";
import { isParcels } from "./words";

const callsParcel = (name: string): boolean => isParcels(name) && askedByName(name) !== null;

/** Whether a value that is called so is a record's or a property's own, however it is written. */
export const callsRecord = (name: string): boolean => askedByName(name) === "record" || callsParcel(name);

/** A day by which records are searched for, or on which one was made. */
const callsDay = (name: string): boolean =>
  /date|from|to$|begin|start|end|since|until|thr(?:u|ough)|sale|sold|filed|recorded/i.test(name) &&
  askedByName(name) !== null;

/** A name could be made to be read in more ways than anybody can try. */
const MOST = 80;
/** One number in parts, as a code that was sent to somebody: "8842-1355". */
const PARTED = /\d+(?:[-.]\d+)+/g;
/** "20190312". */
const DAY = /^(?:1[5-9]|20)\d\d[01]\d[0-3]\d$/;

/** What numbers are by what they are called; where that says nothing, by their page: "/deed.aspx?id=2019-00012345". */
export function numbersCalled(called: string, page: string) {
  const name = called.slice(-MOST);
  const is = (calls: (name: string) => boolean): boolean =>
    calls(name) || (!askedByName(name) && calls(`${page.slice(0, MOST)} ${name}`));
  return {
    /** A person's own, the day of their birth, or a code. */
    mayBeOwn(text: string): boolean {
      if (isBirthday(text) && /\d{4}/.test(text) && !is(callsDay)) return true; // "4.2.11" is a program's version
      if (isPersons(text) && isPersons(text, is(callsParcel))) return true;
      return (text.match(PARTED) ?? []).some(isLong) && !is(callsRecord);
    },
    isOfRecord: (piece: string): boolean =>
      /^\d+$/.test(piece) && (is(callsRecord) || (DAY.test(piece) && is(callsDay))),
  };
}

const isLong = (number: string): boolean => !isPlain(number.replace(/\D/g, "")) && !turned(number).length;
