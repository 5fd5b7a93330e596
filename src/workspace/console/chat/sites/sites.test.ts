import { expect, test } from "vitest";
import { placeName, placeOf, siteBody, sitesOf } from "./sites";

const found = (url: string, ...words: string[]) =>
  sitesOf({ sites: [{ kind: "registry", url, found: "user" }] }, words)[0]!.found;

test.each([
  ["https://www.deeds.example/search", "I use deeds.example.", "user"],
  ["https://deeds.example/search", "It's at www.Deeds.example, I think", "user"],
  ["https://deeds.example/search", "https://deeds.example/search?town=1", "user"],
  ["https://york-deeds.example/book-search", "Use york-deeds.example", "user"],
  ["https://deeds.example/", "Look at old-deeds.example", "search"],
  ["https://deeds.example/", "Look at deeds.example.evil.example", "search"],
  ["https://deeds.example/", "Find it yourself", "search"],
  ["deeds", "deeds", "search"],
])("whether %s is the owner's, who wrote: %s", (url, words, by) => {
  expect(found(url, words)).toBe(by);
});

test("a state's tax maps are kept for the whole state", () => {
  const place = placeOf({ place: { town: "Howe", county: "York", state: "ME" } });
  const sites = sitesOf({ sites: ["registry", "tax_map", "bank"].map((kind) => ({ kind, statewide: true })) }, []);
  expect(placeName(place)).toBe("Howe, York County, ME");
  expect(sites.map((site) => siteBody(site, place))).toEqual([
    { kind: "registry", name: "Registry of deeds", state: "ME", county: "York", towns: "Howe" },
    { kind: "tax_map", name: "Tax maps", state: "ME", county: "", towns: "Howe", statewide: true },
  ]);
});
