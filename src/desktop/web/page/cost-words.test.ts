import { expect, test } from "vitest";
import { nearCosts, PRICE, pageCosts, searchCosts } from "./cost-words";

/** Which of the tests find a cost in a text. */
const found = (text: string): string =>
  [nearCosts(text) && "near", pageCosts(text) && "page", searchCosts(text) && "search"].filter(Boolean).join(" ");

test.each([
  "Consideration: $250,000.00",
  "Sale amount $5",
  "Transfer Tax: $500",
  "Amount of the mortgage: $200,000",
  "Assessment ($1,234)",
  "Total Value = 5,000 USD",
  "Consideration One Hundred and Fifty Thousand Dollars",
])("%s is the record's own", (text) => {
  expect(found(text)).toBe("");
  expect(PRICE.test(text)).toBe(true);
});

test.each([
  [
    "near page",
    "consideration $1 per page",
    "Price: $5.00",
    "Copies: $1.00",
    "Amount due $15.00",
    "$5 fee",
    "$5 a page",
  ],
  [
    "near page",
    "Consideration 5 dollars per page",
    "Images 1.00 ea.",
    "$12.50 per page",
    "$5.00 USD per page",
    "Order a certified copy",
    "0.50/copy",
  ],
  [
    "near",
    "consideration of ten dollars ($10.00)",
    "Total $5.00",
    "Search $5",
    "USD 5",
    "Prices vary; $5",
    "a dollar",
    "$250 area",
  ],
  ["near", "Fees", "Cart", "Top-up", "Deductible", "Unlocked", "Order", "Order now", "Order plain uncertified copies"],
  ["near", "5 per cent", "{fee} $[price]"],
  ["page", "Checkout"],
  ["page search", "Pay per search"],
  ["search", "per search", "every lookup"],
  ["", "Fee simple absolute", "Credit Union", "Order history", "order form", "Ten (10) Dollars", "100 bucks"],
  ["", "each search result"],
])("%s", (places, ...texts) => {
  for (const text of texts) expect(`${text}: ${found(text)}`).toBe(`${text}: ${places}`);
});

test("a million letters of record amounts and bare prices are read", () => {
  // Looking through all the rest from each amount takes hours, which no test waits for.
  expect(pageCosts("Howe to Lane, Consideration: $250,000.00, lot $5 ".repeat(20_000))).toBe(false);
});
