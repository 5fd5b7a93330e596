import { expect, test } from "vitest";
import { CorvaneJobWords as Words } from "./job-words";
import type { AnyJob } from "./types";

const COST = "Letting Merro go on uses more of your firm's credits.";
const three = () => "3:05 PM";

/** The chip's word, the line under it, and the title of the computer's notice. */
const STATES: [job: AnyJob, word: string, text: RegExp, notice?: string][] = [
  [{ status: "queued" }, "Queued", /^Waiting to start:/],
  [{ status: "queued", turns: 2 }, "Queued", /^Waiting to carry on:/],
  [{ status: "queued", away: "offline" }, "Queued", /^Corvane can't reach its server/],
  [{ status: "working", away: "stopheld" }, "Working", /asleep, so this job isn't running\. Your stop is with/],
  [{ status: "working", auto_off: true, question: "Which?" }, "Working", /^Auto is off:/],
  [{ status: "working", question: "Which lot?" }, "Working", /^Merro asks: Which lot\? .* press Enter\.$/],
  [{ status: "working", answered: true }, "Working", /with its next step\.$/],
  [{ status: "waiting" }, "Needs you", /^Merro needs you to go on\. Answer below/, "Merro needs you"],
  [{ status: "waiting", answer_goes_on: false, answerGoesOn: true }, "Needs you", /to go on\.$/, "Merro needs you"],
  [{ status: "waiting", pause: "progress" }, "Needs you", /to go on\.$/, "Merro needs you"],
  [{ status: "waiting", reason: "Auto is off here." }, "Needs you", /^Auto is off here\.$/, "Merro needs you"],
  [{ status: "done", say: "Over.", summary: "All found." }, "Done", /^All found\.$/, "Merro is done"],
  [{ status: "stopped" }, "Stopped", /^Stopped\. Press Continue/],
  [{ status: "stopped", at_limit: true, reason: "The hour is full." }, "Stopped", /^The hour is full\.$/],
  [{ status: "stopped", stop_kind: "circuit" }, "Stuck", /^Stopped\./, "Merro is stuck"],
  [{ status: "stopped", stopKind: "circuit", questions: ["Which?"] }, "Needs you", /Answer below/, "Merro needs you"],
  [{ status: "stopped", stopKind: "limit", say: "Full." }, "Stopped", /^Full\.$/, "Merro stopped"],
  [{ status: "stopped", held: true, stop_kind: "circuit" }, "Paused", /research service/, "Merro is stuck"],
  [{ status: "failed" }, "Stopped", /^Merro couldn't carry on/, "Merro stopped"],
];

test.each(STATES)("%o reads %s", (job, word, text, notice) => {
  expect(Words.word(job)).toBe(word);
  const { label, text: line } = Words.line(job);
  expect(line).toMatch(text);
  expect(label).toBe(`Auto · ${Words.OPEN.has(job.status!) && job.question ? "Question for you" : word}`);
  expect(Words.notice(job)?.title).toBe(notice);
});

test("what carries a job on is said to the owner and to the agent alike", () => {
  const carriers: [AnyJob, boolean, RegExp][] = [
    [{ status: "stopped" }, true, /never to turn Auto on/],
    [{ status: "failed" }, true, /never to turn Auto on/],
    [{ status: "stopped", held: "refusing" }, false, /not running now/],
    [{ status: "waiting", pause: "target" }, true, /Their answer, or pressing Continue on the job, carries/],
    [{ status: "waiting", pause: "progress" }, true, /user\. Pressing Continue/],
    [{ status: "waiting" }, false, /the user's answer/],
    [{ status: "done", unfinished: true }, true, /^$/],
    [{ status: "working" }, false, /^$/],
  ];
  for (const [job, canContinue, told] of carriers) {
    expect(Words.canContinue(job), JSON.stringify(job)).toBe(canContinue);
    expect(Words.merroLine(job)).toMatch(told);
    expect(Words.keptUntil({ ...job, kept_until: 1 }, () => "Mar 9")).toBe(canContinue ? "Kept until Mar 9" : "");
  }
  const choices = [{ choice: "more", label: "Another Hour" }];
  const atCheckpoint: AnyJob = { status: "waiting", pause: "checkpoint", checkpoint: { at: 4, choices } };
  expect(Words.merroLine(atCheckpoint)).toMatch(/choose how much longer/);
  expect([Words.checkpoint(atCheckpoint), Words.checkpointAt(atCheckpoint)]).toEqual([choices, 4]);
  expect(Words.checkpoint({ ...atCheckpoint, status: "working" })).toEqual([]);
});

test("a status read later names the right moment", () => {
  const job: AnyJob = { status: "waiting", say: "Merro tries again in about 25 minutes.", pause: "progress" };
  const told = { ...job, say_at: { words: "in about 25 minutes", at: 1 } };
  expect(Words.say(told, three)).toBe("Merro tries again after about 3:05 PM.");
  expect(Words.say({ ...job, sayAt: { words: "in an hour", at: 1 } }, three)).toBe(job.say);
});

test("the chat's line has the id and the words that the server gives it", () => {
  const waiting: AnyJob = { id: "j7", status: "waiting", turns: 3, said_n: 2, question: "Which lot?", say: "Now." };
  expect([Words.lineId(waiting), Words.hubLine(waiting)]).toEqual(["j7-q3-2", "Merro asks: Which lot?"]);
  expect(Words.hubLine({ ...waiting, pause: "target", say_later: "Later." })).toBe("Later.");
  expect(Words.lineId({ id: "j7", status: "done" })).toBe("j7-e0");
  expect(Words.hubLine({ status: "failed", reason: "Error 5" })).toBe("");
});

test("abbreviations and initials end no sentence", () => {
  const text = "Map 3 Lot 7. The deed of R. Howe to Elm Co. of Bk. 12\n is filed.  Done!";
  const [lot, deed, end] = ["Map 3 Lot 7.", "The deed of R. Howe to Elm Co. of Bk. 12 is filed.", "Done!"];
  expect(Words.sentences(text)).toEqual([lot, deed, end]);
  expect(Words.cut(text, 67)).toBe(`${lot} ${deed}`);
  expect(Words.cut(text, 10)).toBe("Map 3…");
});

test("a notice keeps what to do and what it costs", () => {
  const long = "The registry of deeds answered slowly today. ".repeat(12);
  const say = `${long}Press Continue to go on. ${COST}`;
  const body = Words.notice({ status: "waiting", say })!.body;
  expect(body).toMatch(/^The registry .* today\. Press Continue to go on\. Letting/);
  expect(body.endsWith(COST)).toBe(true);
  expect(body.length).toBeLessThanOrEqual(240);
  const wordy = `Slow. ${"Choose ".repeat(30)}now.`;
  expect(Words.notice({ status: "waiting", say: `${wordy} ${COST}` })!.body).toBe(`${wordy.slice(6)} ${COST}`);
});
