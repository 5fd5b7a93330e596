// What the two programs are asked, in groups. Each question comes with what it is about, and is put to both.
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { ROOT } from "../prepare.mjs";
import { BEHIND, chainOf, madeUpDescription, madeUpTitle, one, PEOPLE, withOtherCalls } from "./made-up.mjs";

export const GROUPS = { titles, types, parties, names, calls, drawings };

function* titles() {
  for (let round = 0; round < 2000; round++) {
    const doc = madeUpTitle();
    const told = doc.events.map(paperInWords);
    yield [
      "what is wrong with a chain",
      told,
      ({ Chain }) => Chain.build(doc).issues.map(({ level, message }) => `${level}: ${message}`),
    ];
    yield [
      "who owns each lot, at each date",
      told,
      ({ Chain }) => {
        const graph = Chain.build(doc);
        const ownersIn = (year) => Chain.checkout(graph, year + 0.999).map(({ line, owner }) => `${line}: ${owner}`);
        return doc.events.map(({ date }) => [date, ...ownersIn(Number(date))]);
      },
    ];
    yield ["which grantors are doubted", told, ({ Chain }) => doubtsIn(Chain, doc)];
  }
}

function paperInWords({ line, date, kind, instrument, grantor, grantee, description }) {
  const paper = `${line} ${date} ${instrument.type || kind}: ${grantor} > ${grantee}`;
  return description ? `${paper} (${description})` : paper;
}

/** Each word of the tables for papers that either program has, by itself and as registries put it. */
function* types(programs) {
  const known = programs.flatMap(({ NAMES = [], PAPERS = [], FORMS = [], ALONE = [], BEFORE_DEED = [] }) => [
    ...NAMES.flatMap(([name, others]) => [name, ...others.replace(/[$^]/g, "").split(", ")]),
    ...PAPERS.flatMap(([words, , ...about]) => {
      const mains = wholeWords(words);
      return [...mains, ...about.flatMap(([, said]) => wholeWords(said).map((word) => `${word} ${mains[0]}`))];
    }),
    ...[...FORMS, ...ALONE, ...BEFORE_DEED].map(([form]) => form.toUpperCase()),
  ]);
  for (const word of new Set(known)) {
    for (const type of [word, `${word} deed`, `Release of ${word}`]) {
      const doc = ownedBy("Ann Day", { type, grantor: "Ann Day", grantee: "Ben Fox" });
      yield ["who owns the lot after Ann Day's paper to Ben Fox", type, ({ Chain }) => ownerOf(Chain, doc)];
    }
  }
}

const wholeWords = (list) => list.replaceAll("~", "ed").split(" ");

/** Each word of the tables for parties, where deeds and indexes have it. */
function* parties(programs) {
  const known = programs.flatMap(({ MARKS = [], PARTY_WORDS = [], ROLES = {} }) => [
    ...MARKS.flatMap(([, row]) => row.split(", ")),
    ...PARTY_WORDS.flatMap(([row]) => row.split(/, |=/)),
    ...Object.values(ROLES).flatMap((row) => row.split(", ")),
  ]);
  for (const word of new Set(known)) {
    const index = `DAY ANN ${word.toUpperCase()}`;
    for (const party of [`Ann Day, ${word}`, `Ann Day, ${word} of Ben Fox`, `Elm ${word}`, index, `${index} FOX BEN`]) {
      const [bought, sold] = [
        ownedBy(party, { type: "Warranty deed", grantor: "Ann Day", grantee: "Max Fry" }),
        ownedBy("Ann Day and Ben Fox", { type: "Warranty deed", grantor: party, grantee: "Max Fry" }),
      ];
      yield ["who owns the lot once Ann Day sells what they had", party, ({ Chain }) => ownerOf(Chain, bought)];
      yield [
        "who owns the lot once they sell what Ann Day and Ben Fox had",
        party,
        ({ Chain }) => ownerOf(Chain, sold),
      ];
    }
  }
}

function* names() {
  for (const name of PEOPLE) {
    const longer = BEHIND.map((words) => name + words);
    const pairs = [...PEOPLE, ...longer].map((other) => [name, other]);
    for (const [a, b] of [...pairs, ...longer.map((other) => [other, name])]) {
      yield ["whether two are the same", [a, b], ({ Chain }) => Chain.sameName(a, b)];
      yield ["how alike two are", [a, b], ({ Chain }) => Chain.nameLikeness(a, b)];
      const doc = ownedBy(a, { type: "Warranty deed", grantor: b, grantee: "Max Fry" });
      yield ["whether the second may sell what the first owns", [a, b], ({ Chain }) => doubtsIn(Chain, doc)];
    }
  }
}

function* calls() {
  for (let round = 0; round < 5000; round++) {
    const text = madeUpDescription();
    yield ["a deed's description", text, ({ readDescription }) => readDescription(text).calls.map(callInWords)];
  }
}

function callInWords({ err, vague, az, ft, approx }) {
  if (err) return "refused";
  return vague ? "vague" : `${az?.toFixed(4)}° ${ft?.toFixed(3)}${approx ? " about" : ""}`;
}

/** The starter job's, with other calls. */
function* drawings() {
  const library = join(ROOT, "samples/library");
  const files = readdirSync(library).filter((name) => name.endsWith(".descdraw"));
  const drawings = files.map((name) => JSON.parse(readFileSync(join(library, name), "utf8")));
  for (let round = 0; round < 2000; round++) {
    const { doc, others } = withOtherCalls(one(drawings));
    yield [
      "corners, areas, closures and issues",
      others,
      ({ DescDraw }) => {
        const { points, figures, issues } = DescDraw.solve(doc);
        return {
          points: points.map(({ id, e, n }) => [id, e, n]),
          figures: figures.map(({ area, misclosure, perimeter }) => [area?.sqft, misclosure, perimeter]),
          issues: issues.map(({ message }) => message),
        };
      },
    ];
  }
}

/** A lot that somebody buys, and what is recorded next. */
function ownedBy(owner, { type, ...parties }) {
  const deed = { line: "A", kind: "deed", instrument: { type: "Warranty deed" }, grantor: "Zed Roe", grantee: owner };
  const next = { ...deed, ...parties, instrument: { type } };
  return chainOf(
    [{ id: "A", name: "Lot A" }],
    [
      { ...deed, id: "e1", date: "1950" },
      { ...next, id: "e2", date: "1951" },
    ],
  );
}

function ownerOf(Chain, doc) {
  const graph = Chain.build(doc);
  const { doubted, unclear } = graph.events.get("e2");
  const { owner } = Chain.checkout(graph, 9999)[0];
  return doubted || unclear ? `${owner}, and it is asked` : owner;
}

const doubtsIn = (Chain, doc) =>
  Chain.titleFlow(Chain.build(doc)).rows.flatMap(({ event, mismatch }) =>
    mismatch ? `${event}: ${mismatch.level}` : [],
  );
