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
    while (this.readGroup()) {
      if (this.code === 0) return true;
      this.codes[this.count] = this.code;
      this.starts[this.count] = this.from;
      this.ends[this.count++] = this.to;
    }
    this.code = -1;
    return false;
  }

  /** The record's first value of a code; null where it has none. */
  text(code: number): string | null {
    for (let i = 0; i < this.count; i++) if (this.codes[i] === code) return this.textAt(i);
    return null;
  }

  lastText(code: number): string | null {
    for (let i = this.count; i--; ) if (this.codes[i] === code) return this.textAt(i);
    return null;
  }

  number(code: number, otherwise = 0): number {
    for (let i = 0; i < this.count; i++) if (this.codes[i] === code) return this.numberAt(i);
    return otherwise;
  }

  integer(code: number): number | null {
    const value = Number.parseInt(this.text(code) ?? "", 10);
    return Number.isNaN(value) ? null : value;
  }

  /** Tells every group of the record. The value is read by its place. */
  each(tell: (code: number, place: number) => void): void {
    for (let i = 0; i < this.count; i++) tell(this.codes[i]!, i);
  }

  textAt(place: number): string {
    return this.file.slice(this.starts[place], this.ends[place]).trimEnd();
  }

  numberAt(place: number): number {
    const value = Number.parseFloat(this.file.slice(this.starts[place], this.ends[place]));
    return Number.isFinite(value) ? value : 0;
  }
}

function codeAt(file: string, from: number, to: number): number {
  let code = -1;
  for (let at = from; at < to; at++) {
    const digit = file.charCodeAt(at) - 48;
    if (digit >= 0 && digit <= 9) code = code < 0 ? digit : code * 10 + digit;
    else if (digit > -16) return numberOf(file.slice(from, to)); // more than spaces
  }
  return code;
}

function numberOf(line: string): number {
  const code = Number.parseInt(line, 10);
  return code >= 0 ? code : -1;
}
