import { expect, test } from "vitest";
import { baseDomain, hostKind, typedHost } from "./hosts";
import type { Learned } from "./types";
import { day, learnedWords, statusWords } from "./words";

test.for([
  ["records.harrow.example", "maps.harrow.example", "own"],
  ["search.deeds.co.uk", "img.deeds.co.uk", "own"],
  ["deeds.co.uk", "others.co.uk", "other"],
  ["deeds.ca.us", "strangers.ca.us", "other"], // anybody may register either
  ["deeds.ca.us", "deeds.ca.us", "own"],
  ["deeds.example", "www.co.marin.ca.us", "public"],
  ["deeds.example", "co.marin.ca.us", "public"],
  ["deeds.example", "sos.state.tx.us", "public"],
  ["deeds.example", "marin.ca.us", "other"],
  ["deeds.example", "land.gc.ca", "public"],
  ["deeds.example", "notgov", "other"],
  ["", "", "other"],
])("seen from %s, %s is %s", ([own, host, kind]) => {
  expect(hostKind(host!, own!)).toBe(kind);
});

test("a name registered under a shared ending keeps its own label", () => {
  const names = ["a.b.co.uk", "a.b.co.com", "www.ci.orem.ut.us", "www.deeds.us", "deeds.ca.us"];
  expect(names.map(baseDomain)).toEqual(["b.co.uk", "co.com", "ci.orem.ut.us", "deeds.us", "deeds.ca.us"]);
});

test("of a pasted address only its host is taken", () => {
  const typed = [
    " HTTPS://me:pw@Images.harrow.example:8443/x?u=a@b ",
    "images.harrow.example.",
    "images.harrow.example/a@b",
    "https://",
  ];
  expect(typed.map(typedHost)).toEqual(["images.harrow.example", "images.harrow.example", "images.harrow.example", ""]);
});

test.for([
  ["blind_failed", undefined, "Step 5 of 5 · Blind test didn't match"],
  ["blocked", "needs_website", "Needs a website"],
  ["blocked", "signin_failed", "Needs an account"],
  ["blocked", undefined, "Merro can't use it"],
  ["constructor", undefined, "Step 0 of 5 · constructor"],
])("status %s, %s", ([status, kind, words]) => {
  expect(statusWords(status!, false, kind ? { kind } : undefined)).toBe(words);
});

test("what the agent made of a demonstration never claims more than was checked", () => {
  const at = 1_900_000_000;
  const say = (learned: Learned, kind?: string) => learnedWords({ at, ...learned }, true, kind);
  expect(say({ state: "learned" })).toBe(
    `Merro learned this registry on ${day(at)}: its own test found the same deed.`,
  );
  expect(say({ state: "learned", how: "said" }, "gis")).toBe(
    `Merro says it learned this GIS site on ${day(at)}: it says its own test found the same parcel.`,
  );
  expect(say({ state: "failed", why: "no results. " })).toBe("Merro couldn't repeat it: no results. Show Merro again?");
  expect(say({ state: "failed" })).toBe("Merro couldn't repeat it: a step didn't work. Show Merro again?");
  expect(say({ state: "none" })).toBe("");
});
