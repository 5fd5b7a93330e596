/*
 * Checks how next moves an errand from one fate to another as things happen to its message, and
 * when owesStop says that a stop is still due. A table crosses the happenings with the fates; the
 * later tests go into stops, which outlast some changes of fate, and into finding a message's job
 * by comparing lists of jobs. Times are plain numbers counted from AT, so no clock is involved.
 */
import { expect, test } from "vitest";
import { type Errand, type Fate, type Happening, type NewJobs, next, owesStop } from "./errand";

const AT = 1_000_000;
/**
 * 100 seconds after the line was lost, when a message that isn't there is given up. At 9 seconds,
 * and at 50 in the last table, it may still come.
 */
const LATER = AT + 100_000;
const run = { turn: "t1" };

/**
 * The order of these keys is the order of the columns in PAIRS; moving one shifts the meaning of
 * every row.
 */
const FATES: Record<string, Fate> = {
  here: { is: "here" },
  out: { is: "on its way" },
  turn: { is: "begun", run },
  job: { is: "begun", run: { job: "j1" } },
  refused: { is: "refused", words: "No." },
  never: { is: "never came" },
  unknown: { is: "not known" },
};
/**
 * Turns an errand back into its column's name. "begun" fills two columns, so there the run
 * decides; the other fates are found by their "is" alone.
 */
const nameOf = ({ fate }: Errand): string =>
  fate.is === "begun"
    ? fate.run.job
      ? "job"
      : "turn"
    : Object.keys(FATES).find((name) => FATES[name]!.is === fate.is)!;

/** What a message in each fate becomes. Its line was lost at AT; a dot where nothing changes. */
const PAIRS: [string, Happening, string][] = [
  //                                                                        here    out     turn job refused never unknown
  ["its request left", { it: "left", at: AT, to: "turn", auto: true }, "out     .       .    .   out     out   out"],
  ["it began a turn", { it: "began", run }, "turn    turn    .    .   turn    turn  turn"],
  ["it began nothing", { it: "began nothing" }, ".       here    .    .   .       .     ."],
  ["it was refused", { it: "was refused", words: "No." }, "refused refused .    .   .       .     ."],
  ["it never left", { it: "never left" }, "never   never   .    .   .       .     ."],
  ["its line broke", { it: "lost its line", at: AT }, ".       .       .    .   .       .     ."],
  ["it isn't there yet", { it: "isn't there", at: AT + 9000 }, ".       .       .    .   .       .     ."],
  [
    "it isn't there after a week",
    { it: "isn't there", at: AT + 8 * 86_400_000 },
    ".       unknown .    .   .       .     .",
  ],
  ["it isn't there", { it: "isn't there", at: LATER }, ".       never   .    .   .       .     ."],
  [
    "it isn't there, and a job is that nobody knows",
    { it: "isn't there", at: LATER, newJobs: [{ id: "j2" }] },
    ".       unknown .    .   .       .     .",
  ],
  ["the server is away", { it: "server away" }, ".       .       .    .   .       .     ."],
  ["the server knows no ids", { it: "can't be known", at: LATER }, ".       unknown .    .   .       .     ."],
  ["Stop", { it: "stop", at: AT }, ".       .       .    .   .       out   ."],
  ["Clear", { it: "clear", at: AT }, ".       .       .    .   .       out   ."],
  ["the stop was taken", { it: "stop taken" }, ".       .       .    .   .       .     ."],
  ["Auto was moved", { it: "auto moved", on: false }, ".       .       .    .   .       .     ."],
  ["the page was closed", { it: "page closed", at: AT }, "never   .       .    .   .       .     ."],
  ["the same words were sent again", { it: "sent again", auto: true }, ".       .       .    .   here    here  here"],
  ["the jobs were listed", { it: "jobs listed", jobs: [] }, ".       .       .    .   .       .     ."],
];

/**
 * By default the request has left and its line is lost, both at AT. What is passed in more wins,
 * also an explicit undefined, as in the case whose request is still out.
 */
const errandOf = (fate: string, more: Partial<Errand> = {}): Errand => ({
  id: "m1",
  map: "a",
  to: "turn",
  auto: true,
  left: AT,
  lost: AT,
  fate: FATES[fate]!,
  ...more,
});

test.each(PAIRS)("after %s, what became of a message is known as far as can be", (_, happening, row) => {
  const names = Object.keys(FATES);
  // A dot becomes the name of its own column. The row of "it began nothing" thus reads here, here,
  // turn, job, refused, never, unknown: only the second fate changes.
  const expected = row.split(/\s+/).map((name, place) => (name === "." ? names[place] : name));
  expect(names.map((name) => nameOf(next(errandOf(name), happening)))).toEqual(expected);
});

test("what was stopped is stopped as long as something may run for it; a cleared chat's job goes on", () => {
  const owing = (it: "stop" | "clear") =>
    Object.keys(FATES).filter((name) => owesStop(next(errandOf(name), { it, at: AT })));
  // The lists differ in "job" alone, which Stop ends and Clear leaves running. "never" is in both
  // because either happening puts such a message back on its way, as the table shows.
  expect([owing("stop"), owing("clear")]).toEqual([
    ["out", "turn", "job", "never"],
    ["out", "turn", "never"],
  ]);
  const stopped = next(errandOf("out"), { it: "stop", at: AT });
  // The stop was asked for before the turn was known, and is still owed once the turn has begun.
  expect(owesStop(next(stopped, { it: "began", run }))).toBe(true);
  // Minutes count from AT, the time of the stop. Two minutes are already past LATER, yet the stop
  // is still owed; after eleven it is dropped.
  const after = (minutes: number) => owesStop(next(stopped, { it: "isn't there", at: AT + minutes * 60_000 }));
  expect([after(2), after(11)]).toEqual([true, false]); // a busy server may begin it yet
  expect(owesStop(next(next(stopped, { it: "began", run }), { it: "stop taken" }))).toBe(false);
});

const [J1, J2] = [{ id: "j1", title: "Who owns Lot 14?" }, { id: "j2" }];

// Columns: the case, what the errand knew, the jobs that are new, the time, and the fate expected.
// An empty before means that the list was seen and held no jobs; without before nobody saw it, so
// even a single new job proves nothing.
test.each<[string, Partial<Errand>, NewJobs, number, string]>([
  ["the one that is new", { before: [] }, [J1], AT, "job"],
  ["neither of two", { before: [] }, [J1, J2], LATER, "unknown"],
  ["the one with its title, where none has a project", { before: [], title: J1.title }, [J2, J1], AT, "job"],
  ["not a colleague's with another title", { before: [], title: "Who owns Lot 15?" }, [J1], LATER, "unknown"],
  ["the one that it answered", { before: [], to: { job: "j1" } }, [J2, J1], AT, "job"],
  ["not one that began as it answered another", { before: [], to: { job: "j1" } }, [J2], AT, "out"],
  ["none yet, while it may still come", { before: [] }, [], AT + 50_000, "out"],
  ["none", { before: [] }, [], LATER, "never"],
  ["not known where nobody saw the list before", {}, [J1], LATER, "unknown"],
  ["still waited for while its request is out", { before: [], lost: undefined }, [J1], LATER, "out"],
  ["not waited for longer by a clock that was set back", { before: [] }, [], AT - 7_200_000, "never"],
])("by the list of jobs alone, a message's job is %s", (_, more, newJobs, at, fate) => {
  // "new job" stands ahead of more, so that the cases which answer job j1 can replace it.
  const lost = errandOf("out", { to: "new job", ...more });
  expect(nameOf(next(lost, { it: "can't be known", at, newJobs }))).toBe(fate);
});
