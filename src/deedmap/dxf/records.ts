/** Begins an object inside the record, whose groups have meanings of their own. */
const EMBEDDED = 101;

/** More than the highest group code. */
const CODES = 1100;

/**
 * A DXF file's lines, read two by two: a group's code, then its value. Drawings have millions of them, so a value stays
 * where it is in the text until somebody asks for it.
 */
export class DxfRecords {
  /** The code and the value of the group read last; the code is −1 when its line is no number. */
  code = -1;
  private from = 0;
  private to = 0;
  private next = 0;

  // The groups of the record read last, in the file's order.
  private count = 0;
  private readonly codes: number[] = [];
  private readonly starts: number[] = [];
  private readonly ends: number[] = [];
  /** By code: where it first stood, in this record or in one before. */
  private readonly firsts: number[] = new Array(CODES).fill(0);

  constructor(private readonly file: string) {}

  /** False at the file's end. A last line without its partner is no group. */
  readGroup(): boolean {
    const lineEnd = this.file.indexOf("\n", this.next);
    if (lineEnd < 0) return false;
    this.code = codeAt(this.file, this.next, lineEnd);
    this.from = lineEnd + 1;
    const end = this.file.indexOf("\n", this.from);
    this.to = end < 0 ? this.file.length : end;
    this.next = this.to + 1;
    return true;
  }

  get value(): string {
    return this.file.slice(this.from, this.to).trimEnd();
  }

  /** The groups up to the next code 0, which then is the group read last. False at the file's end. */
  readRecord(): boolean {
    this.count = 0;
    let embedded = false;
    while (this.readGroup()) {
      if (this.code === 0) return true;
      embedded ||= this.code === EMBEDDED;
      if (embedded) continue;
      if (this.placeOf(this.code) < 0) this.firsts[this.code] = this.count;
      this.codes[this.count] = this.code;
      this.starts[this.count] = this.from;
      this.ends[this.count++] = this.to;
    }
    this.code = -1;
    return false;
  }

  /** The record's first value of a code; null where it has none. */
  text(code: number): string | null {
    const place = this.placeOf(code);
    return place < 0 ? null : this.textAt(place);
  }

  lastText(code: number): string | null {
    for (let i = this.count; i--; ) if (this.codes[i] === code) return this.textAt(i);
    return null;
  }

  number(code: number, otherwise = 0): number {
    const place = this.placeOf(code);
    return place < 0 ? otherwise : this.numberAt(place);
  }

  integer(code: number): number | null {
    const place = this.placeOf(code);
    if (place < 0) return null; // most records have few of those asked for, and parseInt takes its time
    const value = Number.parseInt(this.textAt(place), 10);
    return Number.isNaN(value) ? null : value;
  }

  private placeOf(code: number): number {
    const place = this.firsts[code]!;
    return place < this.count && this.codes[place] === code ? place : -1;
  }

  /** Tells every group of the record. The value is read by its place. */
  each(tell: (code: number, place: number) => void): void {
    for (let i = 0; i < this.count; i++) tell(this.codes[i]!, i);
  }

  textAt(place: number): string {
    return this.file.slice(this.starts[place], this.ends[place]).trimEnd();
  }

  /** A piece of a longer text: a blank at its end stands between two words. */
  pieceAt(place: number): string {
    return this.file.slice(this.starts[place], this.ends[place]).replace(/\r$/, "");
  }

  numberAt(place: number): number {
    return numberIn(this.file, this.starts[place]!, this.ends[place]!);
  }
}

const POWERS = Array.from({ length: 23 }, (_, power) => 10 ** power);
/** One digit more still makes a whole number that can be held exactly. */
const MOST_DIGITS = 9e14;

/**
 * Most of reading a drawing is reading its coordinates, and `parseFloat` takes five times as long for them: programs
 * write 16 digits and more. Those past the 15th, less than a billionth of a foot, are left.
 */
function numberIn(file: string, from: number, to: number): number {
  let at = from;
  while (at < to && file.charCodeAt(at) <= 32) at++;
  const negative = file.charCodeAt(at) === 45;
  if (negative) at++;
  let digits = 0;
  let decimals = -1;
  for (; at < to; at++) {
    const letter = file.charCodeAt(at);
    if (letter >= 48 && letter <= 57) {
      if (digits < MOST_DIGITS) {
        digits = digits * 10 + letter - 48;
        if (decimals >= 0) decimals++;
      } else if (decimals < 0) return parsed(file.slice(from, to));
    } else if (letter === 46 && decimals < 0) decimals = 0;
    else if (letter <= 32) break;
    else return parsed(file.slice(from, to));
  }
  if (decimals >= POWERS.length) return parsed(file.slice(from, to));
  const value = decimals > 0 ? digits / POWERS[decimals]! : digits;
  return negative ? -value : value;
}

function parsed(text: string): number {
  const value = Number.parseFloat(text);
  return Number.isFinite(value) ? value : 0;
}

function codeAt(file: string, from: number, to: number): number {
  let code = -1;
  for (let at = from; at < to; at++) {
    const digit = file.charCodeAt(at) - 48;
    if (digit >= 0 && digit <= 9) code = code < 0 ? digit : code * 10 + digit;
    else if (digit > -16) return numberOf(file.slice(from, to)); // more than spaces
  }
  return code < CODES ? code : -1;
}

function numberOf(line: string): number {
  const code = Number.parseInt(line, 10);
  return code >= 0 && code < CODES ? code : -1;
}
