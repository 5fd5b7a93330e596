import { expect, test } from "vitest";
import { parseShare, sharesOf, shareText } from "./shares";

test.each([
  ["1/2", "4/8", "one-half", "50%", 0.25 * 2, "an undivided one half interest (as of 1950)"],
  ["1/3", "an undivided one-third interest", "33 1/3%", "33-1/3 percent", "33.3%", "0.3333", "0.333", 1 / 3],
  ["2/3", "2/3rds", "66.67%", "66.6%", "two thirds"],
  ["1/6", "0.1666"],
  ["1/8", "12.5%"],
  ["499/1000", "49.9%"],
  ["3/200", "1.5%"],
  ["33/100", "33%", "0.33"],
  ["9999/10000", "0.9999"],
  ["3333/10000", 0.3333],
  ["all", "the whole", "entire interest", "100%", "All", "1.0"],
  ["", "2/1", "0/3", "120%", "0%", "five quarters", "twelve sixteenths", "a one-half interest", "everything else", ""],
])("%s is written %j", (share, ...written) => {
  expect(written.map((value) => shareText(parseShare(value)))).toEqual(written.map(() => share));
});

test.each([
  ["1/2 - -", "1/2 1/4 1/4"],
  ["-", "all"],
  ["1/3 1/3", "1/3 1/3"],
  ["33.33% 33.33% 33.34%", "1/3 1/3 1/3"],
  ["33.4% 66.6%", "1/3 2/3"],
  ["9.0% 91%", "9/100 91/100"],
  ["1/2 2/3", undefined],
  ["1/2 1/2 -", undefined],
  ["1/2 most", undefined],
])("shares of %s are %s", (given, held) => {
  const shares = given.split(" ").map((share, at) => ({ name: `Holder ${at}`, share: share === "-" ? "" : share }));
  expect(
    sharesOf({ shares })
      ?.map(({ text }) => text)
      .join(" "),
  ).toBe(held);
});
