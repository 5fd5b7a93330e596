import { expect, test } from "vitest";
import { readNumber } from "./numbers";
import { tokensOf } from "./tokens";

test.each([
  ["16½", 16.5],
  ["62-1/2", 62.5],
  ["208 and 71/100", 208.71],
  ["13 & 1/2", 13.5],
  ["ten, and one half", 10.5],
  ["twenty-six and a half", 26.5],
  ["three quarters", 0.75],
  ["one half", 0.5],
  ["twenty and one half", 20.5],
  ["two thousand five hundred", 2500],
  ["twelve hundred and fifty", 1250],
  ["a hundred", 100],
  ["one Hund: & 20", 120],
  ["3 hundred and ffifty", 350],
  ["four score and ten", 90],
  ["one hundred and no/100", 100],
  ["one hundred and no one-hundredths", 100],
  ["6 and 89 one-hundredths", 6.89],
  ["ninety-nine and twenty-five hundredths", 99.25],
  ["one hundred and forty-five one-hundredths", 100.45],
  ["one hundred and twenty-one hundredths", 100.21],
  ["thirty-two one hundredths", 0.32],
  ["twenty one-hundredths", 0.2],
  ["1,320.5", 1320.5],
])("%s is %f", (text, value) => {
  const tokens = tokensOf(text);
  expect(readNumber(tokens, 0)).toMatchObject({ value: expect.closeTo(value, 9), next: tokens.length });
});

test.each([
  ["four one hundred", 4],
  ["4 300", 4],
  ["12, 42", 12],
  ["one and two", 1],
])("%s begins with the number %f, and another follows", (text, value) => {
  expect(readNumber(tokensOf(text), 0)).toMatchObject({ value, next: 1 });
});
