import { h } from "../../../base";
import type { TestResult } from "../types";

/** What the agent downloaded to prove that it knows the way. */
export function testSummary(result: TestResult): HTMLElement {
  const rows = factsOf(result).filter(([, value]) => value);
  return h(
    "div",
    { class: "src-test" },
    result.summary && h("p", { text: result.summary }),
    h("dl", {}, ...rows.flatMap(([label, value]) => [h("dt", { text: label }), h("dd", { text: value })])),
  );
}

function factsOf({ book, page, instrument, kind, recorded, pages, parties }: TestResult): [string, string][] {
  const sides =
    typeof parties === "object" && !Array.isArray(parties) && parties !== null
      ? ([
          ["Grantors", joined(parties.grantors)],
          ["Grantees", joined(parties.grantees)],
        ] as [string, string][])
      : ([["Parties", joined(parties)]] as [string, string][]);
  return [
    ["Book and page", book && page ? `Book ${book}, Page ${page}` : ""],
    ["Document number", joined(instrument)],
    ["What it is", joined(kind)],
    ["Recorded", joined(recorded)],
    ["Pages", joined(pages)],
    ...sides,
  ];
}

const joined = (value: string | number | string[] | null | undefined): string =>
  Array.isArray(value) ? value.join("; ") : String(value ?? "");
