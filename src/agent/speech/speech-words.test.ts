import { expect, test } from "vitest";
import { CorvaneSpeechWords } from "./speech-words";

const { number, tidy } = CorvaneSpeechWords;

test.each([
  ["nine", 9],
  ["forty-five", 45],
  ["six oh two", 602],
  ["four fifteen", 415],
  ["nineteen twenty", 1920],
  ["eleven hundred", 1100],
  ["two thousand five", 2005],
  ["one hundred twenty five", 125],
  ["one hundred thousand", 100_000],
  ["two hundred ten thousand three hundred", 210_300],
  ["2 thousand", 2000],
  ["12 30", 1230],
  ["oh four", 4],
  ["twelve and six", null],
  ["", null],
])("%s is %s", (said, value) => {
  expect(number(said)).toBe(value);
});

test.each([
  ["south forty five degrees ten minutes west, book six oh two page four fifteen", "S 45°10′ W, Book 602, Page 415"],
  ["north five degrees five minutes east", "N 5°05′ E"],
  ["N. 12 deg. 30 min. E.", "N 12°30′ E"],
  ["N 12° 30' E", "N 12°30′ E"],
  ["north twelve degrees thirty seconds east", "N 12°30″ E"],
  ["north, fourty five degrees, and ten minutes, west", "N 45°10′ W"],
  ["the line runs North Forty Five Degrees East.", "the line runs N 45° E"],
  ["book twelve at page thirty , then", "Book 12, Page 30, then"],
  ["Book 141, page 388 one of the two from Howe", "Book 141, Page 388 one of the two from Howe"],
  ["book 2 thousand five, page 12 30 two lots", "Book 2005, Page 1230 two lots"],
  ["book six page one hundred and two", "book six page one hundred and two"],
  ["book six page two 14 foot ways", "book six page two 14 foot ways"],
  ["north ninety five degrees east", "north ninety five degrees east"],
  ["north 45 degrees sixty minutes east", "north 45 degrees sixty minutes east"],
  ["I have twelve deeds", "I have twelve deeds"],
])("%s", (heard, written) => {
  expect(tidy(heard)).toBe(written);
});
