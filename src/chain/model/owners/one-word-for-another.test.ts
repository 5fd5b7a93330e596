import { expect, test } from "vitest";
import type { ChainDoc, EventRecord } from "../../types";
import { build } from "../graph";
import { ROLES, wordsFor } from "../parties/party-words";
import { checkout } from "./owners";

/** Titles in which "…" may be any word of a list: whoever is a coroner has sold the land as a sheriff has. */
const LISTS = { ...ROLES, "company's form": wordsFor("form").join(", "), lender: wordsFor("lender").join(", ") };
const TITLES: Record<keyof typeof LISTS, string[]> = {
  spouse: [
    "Deed: Zed Roe > Ben Day and his … Ann | Death certificate: Ben Day > Public",
    "Deed: Zed Roe > Ben Day | Will: Ben Day > Ann Day // To my … for life, then to my son Cal",
    "DEED: ROE ZED > DAY BEN | DEED: DAY BEN & … > FRY CAL",
  ],
  widow: [
    "Deed: Zed Roe > Ben Day and Ann Day | Deed: Ann Day, … of Ben Day > Cal Fry",
    "Deed: Zed Roe > Ben Day | Deed: Ben Day > Cal Fry | Release: Ann Day, … > Cal Fry // Her right of dower",
    "DEED: ROE ZED > DAY BEN & ANN | AFFIDAVIT OF …: DAY ANN > PUBLIC",
  ],
  son: [
    "Deed: Zed Roe > Ben Day | Deed: Ben Day > his … Ann | Deed: Ann Day > Cal Fry",
    "Deed: Zed Roe > Ben Day | Will: Ben Day > his …s | Deed: One of the …s of Ben Day > Cal Fry",
  ],
  brother: [
    "Deed: Zed Roe > Ben Day and his … Ann | Death certificate: Ben Day > Public | Deed: Ann Day > Cal Fry",
    "Deed: Zed Roe > Ben Day | Deed: Ben Day > his … Ann | Deed: Ann Day > Cal Fry",
  ],
  heir: [
    "Deed: Zed Roe > Ben Day | Will: Ben Day > …s of Ben Day | Deed: Cal Day > Max Orr",
    "Deed: Zed Roe > Ben Day | Will: Ben Day > his …s | Deed: Two of the …s of Ben Day > Cal Fry",
    "DEED: ROE ZED > DAY BEN | DEED: DAY BEN …S > FRY CAL",
  ],
  executor: [
    "Deed: Zed Roe > Ann Day | Deed: Eve Poe, … of Ann Day > Cal Fry",
    "Deed: Zed Roe > Ann Day | Will: Ann Day > Ben Day | Deed: Eve Poe, … > Cal Fry",
    "DEED: ROE ZED > DAY ANN | DEED: POE EVE …; DAY ANN EST > FRY CAL",
  ],
  guardian: [
    "Deed: Zed Roe > Ann Day | Deed: Eve Poe, … of Ann Day > Cal Fry",
    "Deed: Zed Roe > Ann Day | Deed: Eve Poe, … > Cal Fry // All the interest of Ann Day, a minor",
  ],
  trustee: [
    "Deed: Zed Roe > Ann Day, … of the Day Family Trust | Deed: Ann Day, … > Cal Fry",
    "DEED: ROE ZED > DAY ANN … | DEED: DAY ANN > FRY CAL",
  ],
  sheriff: [
    "Deed: Zed Roe > Ann Day and Ben Fox | …'s deed: Ben Fox > Cal Fry",
    "Deed: Zed Roe > Ann Day and Ben Fox | Deed: Al Roe, … > Cal Fry // All the right, title and interest of Ben Fox",
    "Deed: Zed Roe > Ann Day | Sold by the …: Ann Day > Cal Fry",
    "Deed: Zed Roe > Ann Day | Deed: Al Roe, late … of Polk County > Cal Fry",
    "DEED: ROE ZED > DAY ANN | … DEED: ROE AL … > FRY CAL",
  ],
  commissioner: [
    "Deed: Zed Roe > Ann Day and Ben Fox | Deed: Al Roe, … > Cal Fry // In partition of Day v. Fox",
    "Deed: Zed Roe > Ann Day | Will: Ann Day > Ben Day and Cal Day | …'s deed: Al Roe, … > Max Orr",
  ],
  collector: [
    "Deed: Zed Roe > Ann Day and Ben Fox | Deed: Al Roe, County … > Cal Fry",
    "Deed: Zed Roe > Ann Day | …'s deed: Al Roe, … > Cal Fry",
  ],
  "company's form": [
    "Deed: Zed Roe > Elm Lake … | Deed: Elm Lake > Cal Fry",
    "DEED: ROE ZED > ELM LAKE …; FRY CAL | DEED: FRY CAL > ORR MAX",
  ],
  lender: ["DEED: ROE ZED > DAY ANN | DOT: DAY ANN > ELM …", "DEED: ROE ZED > DAY ANN | D: DAY ANN > ELM …"],
};

test.each(Object.entries(TITLES))("each word for a %s tells the same, or is asked about", (list, titles) => {
  const [usual, ...others] = LISTS[list as keyof typeof LISTS].split(", ");
  const differing = titles.flatMap((title) => {
    const told = (word: string) => {
      const { owner, isAsked } = ownerAfter(title.replaceAll("…", /[a-z]/.test(title) ? word : word.toUpperCase()));
      return { owner: owner.toLowerCase().replaceAll(word, usual!), isAsked };
    };
    const { owner } = told(usual!);
    return others
      .filter((word) => told(word).owner !== owner && !told(word).isAsked)
      .map((word) => `${word}: ${title} = ${told(word).owner}, not ${owner}`);
  });
  expect(differing).toEqual([]);
});

function ownerAfter(title: string): { owner: string; isAsked: boolean } {
  const events = title.split(" | ").map((paper, at) => {
    const [, type, grantor, grantee, description] = /^(.*?): (.*?) > (.*?)(?: \/\/ (.*))?$/.exec(paper)!;
    const instrument = { type, book: String(at), page: "1" };
    return { id: `a${at}`, line: "A", date: `${1901 + at}`, grantor, grantee, instrument, description } as EventRecord;
  });
  const lines = [{ id: "A", name: "Lot A" }] as ChainDoc["lines"];
  const graph = build({ chain: "0.7", title: "", rev: 1, lines, events, revisions: [] });
  const isAsked = [...graph.events.values()].some(({ doubted, unclear }) => doubted || unclear);
  return { owner: checkout(graph, "1990")[0]!.owner, isAsked };
}
