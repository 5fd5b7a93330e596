import { expect, test } from "vitest";
import type { EventRecord } from "../../../chain/types";
import { leaveOldStyle, oldStyleNote } from "./old-style";
import { changesTo, filledIn, type InstrumentBoxes, readInstrument } from "./read";
import { type BoxName, DATES, startingTexts, valuesOf } from "./values";

type Typed = Partial<Record<BoxName, string>> & { oldStyle?: boolean };

/** The form's boxes as they start, with what the user then types. */
function form(stored: Partial<EventRecord> | null, { oldStyle, ...typed }: Typed = {}): InstrumentBoxes {
  const texts = startingTexts(stored as EventRecord | null);
  const values = valuesOf(stored ?? {});
  const { old_style } = values;
  const boxes = Object.entries({ ...texts, ...typed }).map(([name, value]) => [name, { value }]);
  const kept = DATES.filter((name) => old_style && !old_style[name] && values[name]);
  return {
    ...(Object.fromEntries(boxes) as Record<BoxName, { value: string }>),
    oldStyle: { checked: oldStyle ?? !!old_style },
    inNewStyle: new Map(kept.map((name) => [name, values[name]])),
    orig: { code: texts.type, values, isNew: !stored },
  };
}

const made = (typed: Typed) => {
  const read = readInstrument(form(null, { date: "1950", grantor: "A", grantee: "B", ...typed }));
  return "error" in read ? read.error : filledIn(read.fields);
};
const edited = (stored: Partial<EventRecord>, typed?: Typed) => {
  const read = readInstrument(form({ date: "1950", kind: "deed", ...stored }, typed));
  return "error" in read
    ? read.error
    : changesTo(form({ date: "1950", kind: "deed", ...stored }).orig.values, read.fields);
};

test("a new instrument is written with what was filled in", () => {
  const plain = { date: "1950", grantor: "A", grantee: "B", status: "unreviewed" };
  expect(made({ book: " 12 " })).toEqual({ ...plain, kind: "deed", type: "Warranty deed", book: "12" });
  expect(made({ type: "FID", docket: "7" })).toMatchObject({ type: "Fiduciary deed", number: "7" });
  expect(made({ type: "PRO", docket: "7" })).toEqual({
    ...plain,
    kind: "probate",
    type: "Probate decree",
    docket: "7",
  });
  expect(made({ type: "__deed" })).toEqual({ ...plain, kind: "deed" });
  expect(made({ type: "ORIG", grantor: "" })).toMatchObject({ kind: "origin", grantee: "B" });
  for (const other of ["Plat", "Boundary survey of 1950"])
    expect(made({ type: "__other", other, grantor: "", grantee: "" })).toMatchObject({ kind: "plan", type: other });
  for (const other of ["Deed with plan", "Easement"])
    expect(made({ type: "__other", other })).toMatchObject({ kind: "deed", type: other });
  expect(made({ shares: "A = 1/2;B\n" })).toMatchObject({ shares: "A = 1/2; B" });
  expect(made({ oldStyle: true, date: "1699-02-10" })).toMatchObject({
    date: "1700-02-20",
    old_style: { date: "1699/1700-02-10" },
  });
});

test("a share that stands plainly behind a name is read without a mark too", () => {
  const typed = (ann: string) => made({ shares: `${ann}; Ben Roe` });
  const ways = ["2/3", "(2/3)", ", 2/3", "- 2/3", "two thirds", "2/3 interest", "an undivided 2/3", "66.7%", "half"];
  for (const way of ways) {
    const share = way.replace(/^[-,] |[()]/g, "");
    expect(typed(`Ann Roe ${way}`)).toMatchObject({ shares: `Ann Roe = ${share}; Ben Roe` });
  }
  const unclear = [
    "2/3 to Ann Roe",
    "half to Ann Roe",
    "two-thirds Ann Roe",
    "Ann Roe two thirds of the lot",
    "Ann Roe as to 2/3",
    "Ann Roe 2/3, Cal Roe 1/3",
    "2/3",
    "Ann ½",
  ];
  for (const text of unclear) expect(typed(text)).toContain(`"${text}": write it like Ann Roe = 2/3`);
  const names = [
    "John Roe 3rd",
    "John Roe the Third",
    "Third Parish of Acton",
    "Half Moon Lodge 1",
    "Roe Trust of 3/4/1990",
  ];
  for (const name of names) expect(typed(name)).toMatchObject({ shares: `${name}; Ben Roe` });
});

test.each<[Typed, string]>([
  [{ date: "" }, "The date must be YYYY, YYYY-MM or YYYY-MM-DD."],
  [{ recorded: "6/3/1950" }, "The recorded date must be"],
  [{ oldStyle: true, date: "1699/1700-04-02" }, "The Old Style date must read like 1699/1700-02-10"],
  [{ type: "__other" }, "Type what kind of instrument it is."],
  [{ type: "WILL", grantee: "" }, "Who it is from and to"],
  [{ shares: "A: 1/2" }, "List two or more holders"],
  [{ shares: "A = 1/2; B = half of it" }, 'The share "half of it" (B) can\'t be read'],
  [{ shares: "A = 1/2; B = 3/4" }, "more than the whole lot"],
  [{ shares: "A = 1/2; B = 1/2; C" }, "more than the whole lot"],
])("%o is refused: %s", (typed, message) => {
  expect(made(typed)).toContain(message);
});

test("an edit holds what the user changed and nothing else", () => {
  const deed = {
    grantor: "Ann\r\nRoe ",
    notes: "Read.\r\nCompared. ",
    instrument: { type: "Trustee's deed", book: "12", number: "7" },
    shares: [{ name: "Howe: the elder" }, { name: "B", share: "1/2" }],
  };
  expect(edited(deed)).toEqual({});
  expect(edited({ kind: undefined, instrument: { book: "1" } })).toEqual({});
  expect(edited({ status: "doubtful" }, { status: "unreviewed" })).toEqual({}); // where a menu without it stands
  expect(edited({ date: "1700-02-20", old_style: { date: "1699/00-02-10" } })).toEqual({});
  expect(edited(deed, { book: "", docket: "8" })).toEqual({ number: "8", clear: ["book"] });
  expect(edited(deed, { type: "QC" })).toEqual({ type: "Quitclaim deed" });
  expect(edited({ grantee: "B" }, { grantee: "", type: "PRO", docket: "8" })).toEqual({
    kind: "probate",
    type: "Probate decree",
    docket: "8",
    clear: ["grantee"],
  });
});

test("a date that an Old Style deed holds in the New Style stays as it is", () => {
  const deed = {
    date: "1700-02-20",
    old_style: { date: "1699/1700-02-10" },
    instrument: { recorded: "1700-05-03" },
  };
  expect(edited(deed)).toEqual({});
  expect(edited(deed, { recorded: "1700-05-04" })).toEqual({
    recorded: "1700-05-15",
    old_style: { recorded: "1700-05-04" },
  });
  const boxes = form(deed);
  expect(oldStyleNote(boxes)).toContain(
    "O.S. is 1700-02-20 in the New Style; Recorded 1700-05-03 is in the New Style.",
  );
  boxes.oldStyle.checked = false;
  leaveOldStyle(boxes);
  expect([boxes.date.value, boxes.recorded.value]).toEqual(["1700-02-20", "1700-05-03"]);
  const read = readInstrument(boxes);
  expect("fields" in read && changesTo(boxes.orig.values, read.fields)).toEqual({ clear: ["old_style"] });
});
