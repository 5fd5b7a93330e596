// Which words say that something on a site costs money. The agent's server applies the same, word for word.

/** What a rule is sought in: the words beside a click, a page's own, or a page's when the click is a search. */
type Place = "near" | "page" | "search";

const CURRENCY = "[$€£¥]";
const NUMBER =
  "(?:one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|thirteen|fourteen|fifteen|sixteen|seventeen|eighteen|nineteen|twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety|hundred|thousand)";
const PAPER = "(?:page|image|copy|document|view|print)";
const SHEET = "(?:copy|page|sheet|image|document|view|print)";
const CREDIT = "(?:credits?|tokens?)";
const LOOKUP = "(?:search|query|look[\\s-]?up)";

const PRICES = [
  `${CURRENCY}\\s*[\\d[{]`, // an amount, or a place for one: {fee}
  "\\d\\s*(?:[€£¥]|(?:cents?|usd|dollars?)\\b)",
  "\\b(?:usd|cents?)\\b",
  `\\b(?:${NUMBER}|a|half\\s+a)[\\s-]+(?:dollars?|bucks)\\b`,
];

const PHRASES: readonly [pattern: string, ...places: Place[]][] = [
  // Rates
  [`\\b\\d{1,3}(?:,\\d{3})*\\.\\d{2}\\s*(?:ea\\b\\.?|each\\b|per\\s+${PAPER}\\b|/\\s*${PAPER}\\b)`, "near", "page"],
  // Credits and tokens
  [`\\d\\s*${CREDIT}\\b`, "near", "page"],
  ["\\bcredits\\b", "near"],
  [`\\b(?:use|uses|spend|redeem|costs?|deducts?)\\s+(?:(?:\\d+|an?|one)\\s+)?${CREDIT}\\b`, "near", "page"],
  [`\\b${NUMBER}[\\s-]+${CREDIT}\\b(?!\\s+union\\b)`, "near", "page"],
  // Fees; a fee simple is an estate in land
  ["\\bfees?\\b(?!\\s+simple\\b)", "near"],
  ["\\bfees?\\s+(?:(?:will|may|shall)\\s+)?(?:apply|applies)\\b", "page"],
  ["\\ba\\s+fee\\b", "page"],
  ["\\bthe\\s+fees?\\s+(?:is|are|for|of)\\b", "page"],
  ["\\bfees?\\s+(?:of|for|per|to\\s+view)\\b", "page"],
  ["\\bfees?\\s+(?:will|may|shall)\\s+be\\s+charged\\b", "page"],
  [
    "\\b(?:image|copy|copying|viewing|printing|download|service|convenience|processing|transaction|access|subscription|per[\\s-]+page)\\s+fees?\\b",
    "page",
  ],
  // Charges and paid access
  ["\\b(?:charged|billed|debit|debited|debits|surcharges?|billable|chargeable|invoiced|prepaid)\\b", "near", "page"],
  ["\\bcharges?\\s+(?:(?:will|may)\\s+)?(?:apply|applies)\\b", "near", "page"],
  ["\\b(?:a|the)\\s+charge\\s+(?:of|for|is)\\b", "near", "page"],
  [
    `\\b(?:per[\\s-]+${PAPER}|service|copy|copying|printing|viewing|download|convenience|processing|transaction|usage|access)\\s+charges?\\b`,
    "near",
    "page",
  ],
  ["\\b(?:a|the|total)\\s+cost\\s+(?:of|is|for)\\b", "near", "page"],
  ["\\bpay[\\s-]+per[\\s-]+(?:view|page|image|copy|document)\\b", "near", "page"],
  ["\\bsubscribers?\\s+only\\b", "near", "page"],
  ["\\bpaid\\s+(?:plan|account|subscription|membership)\\b", "near", "page"],
  ["\\bremaining\\s+(?:free\\s+)?(?:views|downloads|prints)\\b", "near", "page"],
  // Money, balances, carts and unlocking
  ["\\bdeduct", "near"],
  ["\\bfunds\\b", "near"],
  ["\\badd\\s+funds?\\b", "near", "page"],
  ["\\binsufficient\\s+funds\\b", "page"],
  ["\\bfunds\\s+(?:will\\s+be|are|is)\\s+(?:deducted|charged|withdrawn)\\b", "page"],
  ["\\btop[\\s-]?up\\b", "near"],
  ["\\b(?:baskets?|carts?)\\b", "near"],
  ["\\badd(?:ed)?\\s+to\\s+(?:(?:your|my|the)\\s+)?(?:cart|basket)\\b", "page"],
  ["\\bcheck[\\s-]?out\\b", "page"],
  ["\\bshopping\\s+(?:cart|basket)\\b", "page"],
  ["\\bunlock", "near"],
  [
    "\\bunlock(?:s|ed|ing)?\\s+(?:(?:this|the|an?|your)\\s+)?(?:documents?|images?|records?|pages?|deeds?|copy|copies)\\b",
    "page",
  ],
  ["\\bcharge\\s+(?:it\\s+)?(?:to\\s+)?(?:my|your|our|the)\\s+(?:account|card|balance)\\b", "near", "page"],
  ["\\bfrom\\s+(?:(?:my|your|the|account)\\s+)?balance\\b", "near", "page"],
  // Orders
  ["\\b(?:request|order)\\s+(?:(?:an?|the)\\s+)?(?:(?:certified|official)\\s+)?(?:copy|copies)\\b", "near", "page"],
  ["\\b(?:place|submit|complete|confirm|review|finish)\\s+(?:(?:my|your|the|this)\\s+)?order\\b", "near", "page"],
  [
    "^\\W*order(?:\\W*$|\\s+(?:(?:an?|the|this|plain|uncertified|official|certified|full)\\s+)*(?:now|online|here|it|copy|copies|documents?|docs?|images?|records?|deeds?|pages?|prints?|certified)\\b)",
    "near",
  ],
  // Searches that cost
  [`\\bpay[\\s-]*(?:per|by[\\s-]+the)[\\s-]*${LOOKUP}\\b`, "page", "search"],
  ["\\b(?:a|the|per|each)\\s+search(?:ing)?[\\s-]+(?:fees?|charges?|costs?)\\b", "page", "search"],
  [
    `\\bsearch(?:ing)?[\\s-]+(?:fees?|charges?|costs?|credits?)\\s*(?:\\b(?:of|for|apply|applies|is|are|will|may)\\b|[:(\\d]|${CURRENCY})`,
    "page",
    "search",
  ],
  ["\\bsearch(?:es)?\\s+(?:is|are|will\\s+be)\\s+(?:charged|billed|debited|deducted)\\b", "page", "search"],
  [`\\b(?:per|each|every)\\s+${LOOKUP}(?:es)?\\b(?!\\s+results?\\b)`, "search"],
  [`${CURRENCY}\\s*[\\w.,[\\]{}]*\\s*/\\s*(?:search|query)\\b`, "search"],
];

const phrasesOf = (place: Place): string[] =>
  PHRASES.filter(([, ...places]) => places.includes(place)).map(([pattern]) => pattern);

const either = (patterns: readonly string[], flags = "i"): RegExp => new RegExp(patterns.join("|"), flags);

export const PRICE = either(PRICES);
const BARE_PRICE = new RegExp(`^(?:${PRICES.join("|")})$`, "i");
export const NEAR_COST = either([...PRICES, ...phrasesOf("near")]);
export const PAGE_COST = either([...PRICES, ...phrasesOf("page")], "gi");
export const SEARCH_COST = either(phrasesOf("search"));

const FIGURE = "\\d[\\d,]*(?:\\.\\d+)?";
const RATE = `/|(?:per|each|ea|for\\s+each)\\b|an?\\s+${SHEET}\\b`;

/** A deed's consideration or a property's value, with its label: no charge, though it is money. */
export const RECORD_AMOUNT = new RegExp(
  [
    "\\b(?:consideration|(?:last\\s+)?sales?\\s+(?:price|amount)|last\\s+sale|sold\\s+for|assessed(?:\\s+value)?|assessment|valuation|(?:appraised|market|land|building|total|taxable)\\s+value|(?:mortgage|loan)\\s+amount|amount\\s+of\\s+(?:the\\s+)?(?:mortgage|loan)|transfer\\s+tax(?:es)?)",
    "\\s?[:#=-]?\\s?(?:of\\s+)?\\(?\\s?",
    `(?:${CURRENCY}\\s*(?:${FIGURE}|\\[\\w+\\]|\\{\\w+\\})|${FIGURE}\\s*(?:usd|dollars?\\b)`,
    `|${NUMBER}(?:[\\s-]+(?:and[\\s-]+)?${NUMBER})*\\s+(?:\\(\\s*\\$?\\s*\\d[\\d,.]*\\s*\\)\\s*)?dollars?\\b)`,
    `(?![.,]?\\d)(?!\\s?\\)?\\s?(?:${RATE}))(?:\\s?\\))?`,
  ].join(""),
  "gi",
);

export const PRICE_RATE = new RegExp(
  `\\s*[\\w.,]*[\\]}]?\\s*\\)?\\s*(?:/|\\b(?:${RATE}|fees?\\b(?!\\s+simple\\b)))`,
  "iy",
);

const COUNTED = "(?:copy|copies|pages?|sheets?|images?|documents?|views?|prints?|search|searches|records?)";
export const RATE_BEFORE = new RegExp(
  [
    `\\b(?:(?:per|each|every|an?)\\s+${COUNTED}|costs?|prices?|priced|pay|payment|(?:amount|balance|total)\\s+due)\\b[^.!?;$€£¥\\n\\r]{0,24}$`,
    "\\b(?:copy|copies|images?|prints?|downloads?|viewing|printing|copying)\\s*:\\s*$",
  ].join("|"),
  "i",
);
const BEFORE = 60;

const spaced = (text: unknown): string => String(text ?? "").replace(/\s+/g, " ");
const withoutRecords = (text: string): string => text.replace(RECORD_AMOUNT, " ");

/** Whether a click's box, or a dialog open on the page, says that it costs. */
export const nearCosts = (text: unknown): boolean => NEAR_COST.test(withoutRecords(spaced(text)));

/** Whether searching itself costs. */
export const searchCosts = (text: unknown): boolean => SEARCH_COST.test(withoutRecords(spaced(text).trim()));

/** Whether a page says what something costs. A bare price counts only with a rate or a price word beside it. */
export function pageCosts(text: unknown): boolean {
  const words = withoutRecords(spaced(text).trim());
  for (const { 0: found, index } of words.matchAll(PAGE_COST)) {
    if (!BARE_PRICE.test(found)) return true;
    PRICE_RATE.lastIndex = index + found.length;
    if (PRICE_RATE.test(words) || RATE_BEFORE.test(words.slice(Math.max(0, index - BEFORE), index))) return true;
  }
  return false;
}
