import { expect, test } from "vitest";
import { FOREVER_OLD, type ForeverAnswer, foreverDone } from "./forever";

const MB = 2 ** 20;
const CASES: [string, ForeverAnswer][] = [
  [
    "Deleted for good, with its history, and with it 2 jobs of Merro's, 1 conversation. Freed 1.5 MB.",
    { removed: { jobs: 2, conversations: 1, uploads: 0 }, freed: 1.5 * MB },
  ],
  [
    "3 projects deleted for good, with their history, and with them 1 library file no other project uses, 2 reports that had not been sent yet (they will not be sent), 1 copy of a sent report. Freed 0 bytes.",
    { deleted: 3, removed: { documents: 1, reports_waiting: 2, reports_sent: 1 }, freed: 0 },
  ],
  [
    "Nothing was deleted. 1 deleted project was left as it is, because Merro is still working on a job of its. Stop the job, then delete it forever.",
    { deleted: 0, removed: { jobs: 1 }, waiting: ["howe"] },
  ],
  [`Deleted for good, with its history. Freed ?. ${FOREVER_OLD}`, { deleted: 1 }],
  [
    "Deleted for good, with its history. Freed 1.0 MB. 1 conversation that is also about another project was kept. Not all of it could be removed: 1 chat turn's record names a folder it had, and Corvane couldn't be sure it was only this project's, so it stays. 2 library documents it used stay: another project's files couldn't all be read to check they don't use them. Corvane tries again when the server next starts. Corvane could not finish removing everything just now; it finishes when the server next starts.",
    { removed: {}, freed: MB, kept: { conversations: 1 }, left: { turns: 1, documents: 2 }, unfinished: true },
  ],
  [
    "Deleted for good, with its history. Freed 0 bytes so far. Corvane goes on removing the rest.",
    { removed: {}, freed: 0, unfinished: true, going_on: true },
  ],
  [
    "2 projects deleted for good, with their history. Freed 1.0 MB. Not all of it could be removed: 1 conversation and 2 chat turns' records name a folder one of them had, and Corvane couldn't be sure they were only theirs, so they stay. 3 reports from around their time in folders they had may also hold one of them, and Corvane couldn't be sure, so they stay on this server. One of them had not been sent yet and is held: it won't be sent.",
    { deleted: 2, removed: {}, freed: MB, left: { conversations: 1, turns: 2, reports: 3, reports_held: 1 } },
  ],
];

test.each(CASES)("%s", (words, answer) => expect(foreverDone(answer)).toBe(words));

test.each([
  [1, 5, "It had not been sent yet and is held: it won't be sent."],
  [2, 2, "They had not been sent yet and are held: they won't be sent."],
  [4, 2, "2 of them had not been sent yet and are held: they won't be sent."],
  [4, 0, "so they stay on this server."],
])("of %i reports that stay, %i are held", (reports, reports_held, end) => {
  expect(foreverDone({ removed: {}, left: { reports, reports_held } }).endsWith(end)).toBe(true);
});
