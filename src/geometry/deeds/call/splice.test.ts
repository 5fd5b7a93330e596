import { expect, test } from "vitest";
import { parseCalls } from "../reading.fixture";
import { isUnread, isVague } from "./call";

const CALLS = [
  "N 45° 30' E 120.5 feet to a stake",
  "South sixteen degrees and a half West forty-two rods and a half",
  "S 44 30 W 4 rods and 3 links to land of Howe",
  "due East and parallel to the section line 132 feet",
  "northerly by land of Hale one hundred and twenty-five feet",
  "by land of Howe N 12 1/2 E 208 and 71/100 feet",
  "120 feet N 45 E to a stone wall",
  "North by East 20 1/2 poles crossing the brook",
  "westerly along Main Street, two hundred (200) feet",
  "S 10 W 300 varas, at 120 varas crossing a road, in all 450 varas",
  "along a curve to the right with a radius of 200 feet, a chord of N 45 E 70.71 feet",
  "Azimuth 123° 45' 100 feet, more or less",
];

/** None of these changes the way that a call runs, or its length. */
const PHRASES = [
  "by the hundred acre lot",
  "to a stone 12 rods south of the house",
  "by land of Howe",
  "by land of Joseph West",
  "by North Main Street",
  "along the 20 foot road",
  "by Lot 4",
  "by Lots 4 and 5 on said plan",
  "by Five Mile River",
  "along the westerly line of Section 12",
  "parallel with and 25 feet distant from the wall",
  "to a 5/8 inch iron rod found 0.3 feet below grade",
  "to a post 6 inches in diameter",
  "passing at 12 feet a stone",
  "by the road 3 rods wide",
  "to two white oaks",
  "by the N.W. 1/4 of Section 9",
  "to a pine marked 1811",
  "from which an oak bears S 20 W 5 varas",
  "by land now or formerly of E. Howe",
  "as the fence now stands",
  "more or less",
  "still",
  "(see plan)",
];

const read = (text: string) =>
  parseCalls(text)
    .map((call) => (isUnread(call) ? "refused" : isVague(call) ? "open" : `${call.az} ${call.ft}`))
    .join();

test("a phrase that changes nothing leaves a call as it was, or has it refused, wherever it stands", () => {
  const changed: string[] = [];
  for (const call of CALLS) {
    const plain = read(call);
    expect(plain).toMatch(/^\d/);
    const words = call.split(" ");
    for (const phrase of PHRASES)
      for (let i = 0; i <= words.length; i++) {
        const spliced = [...words.slice(0, i), phrase, ...words.slice(i)].join(" ");
        const now = read(spliced);
        if (now !== plain && now !== "refused") changed.push(`${spliced} => ${now}`);
      }
  }
  expect(changed).toEqual([]);
});
