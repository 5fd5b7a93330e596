import { afterEach, expect, test, vi } from "vitest";
import type { AutoJob, ReplyMessage } from "../../../agent/types";
import { Dialogs } from "../../../frame";
import type { JobPress } from "../chat/parts";
import { errandsTo, failure, jobOf, only, server } from "../stand-ins.fixture";
import { createJobs } from "./start";

afterEach(() => void vi.restoreAllMocks());

const MAP = "/jobs/a/a.deedmap";
const STARTED = { jobs: [{ id: "j2", n: 1 }] };
const WANTS_LEAVE = failure({ status: 409, needsSteps: 3, startNew: true }, "Three more steps.");

interface Case {
  text?: string;
  map?: string;
  last?: Partial<AutoJob>;
  auto?: boolean;
  press?: JobPress;
  answers: unknown[];
  /** What the owner answers to "Carry On?". */
  says?: string;
}

async function start({ text = "Find the deeds", map = MAP, last, auto = true, press, answers, says }: Case) {
  const { apiJSON, sent } = server(...answers);
  const ask = vi.spyOn(Dialogs, "choose").mockResolvedValue(says ?? null);
  const parts = {
    asking: { userContent: () => `${text}\n\nOpen in Corvane: …` },
    auto: { autoOn: auto },
    store: { chatConv: () => "c-1", projName: () => "Howe Farm" },
    errands: errandsTo(apiJSON),
  };
  const { startJob } = createJobs(only(parts));
  const previous = last ? ({ job: jobOf({ map: MAP, ...last }) } as ReplyMessage) : null;
  const history = [{ role: "user", content: "before" } as const, { role: "user", content: text } as const];
  const choice = press === "checkpoint" ? "small" : undefined;
  const errand = { id: "m1", map, to: "new job", auto, fate: { is: "here" } } as const;
  const message = { role: "user" as const, text, at: 1, errand };
  const started = await startJob(message, history, map ? { map } : {}, previous, { press, choice }).catch(String);
  const offered = ask.mock.lastCall?.[0].choices.map(({ label }) => label);
  return { started, offered, routes: sent.map(([path]) => path), bodies: sent.map(([, options]) => options?.json) };
}

const PAUSED = { status: "waiting" } as const;

test.each<[string, Case, string[], unknown]>([
  ["with Auto on is a new job", { answers: [STARTED] }, ["jobs"], { id: "j2", n: 1, turns: 0, map: MAP }],
  ["with Auto off stays a chat turn", { auto: false, answers: [] }, [], { chat: true }],
  [
    "carries a job on that waits",
    { last: PAUSED, answers: [{ n: 7, turns: 2, left_alone: "The barn." }] },
    ["job/reply"],
    { id: "j1", n: 7, turns: 2, map: MAP, leftAlone: "The barn." },
  ],
  [
    "that isn't the parcel's answer is chat",
    { last: PAUSED, answers: [{ chat: true }] },
    ["job/reply"],
    { chat: true },
  ],
  [
    "about another project than the last job is a new one",
    { last: { ...PAUSED, map: "/jobs/b/b.deedmap" }, answers: [STARTED] },
    ["jobs"],
    { id: "j2", n: 1, turns: 0, map: MAP },
  ],
  [
    "for a job that the server lost is a new one",
    { last: PAUSED, answers: [failure(404), STARTED] },
    ["job/reply", "jobs"],
    { id: "j2", n: 1, turns: 0, map: MAP },
  ],
  ["that fails says why", { last: PAUSED, answers: [failure(500, "Broken.")] }, ["job/reply"], "ApiError: Broken."],
  [
    "that the owner calls off sends nothing more",
    { last: PAUSED, answers: [WANTS_LEAVE] },
    ["job/reply"],
    "Error: Not carried on: you chose Cancel.",
  ],
])("a message %s", async (_, given, routes, started) => {
  const outcome = await start(given);
  expect([outcome.routes, outcome.started]).toEqual([routes, started]);
});

test("carrying on past the limit needs the owner's leave", async () => {
  const leave = await start({ last: PAUSED, answers: [WANTS_LEAVE, {}], says: "carry on" });
  expect(leave.offered).toEqual(["Cancel", "Start a New Job", "Carry On"]);
  expect(leave.bodies[1]).toEqual({ ...(leave.bodies[0] as object), steps: 3 });

  const anew = await start({ last: PAUSED, answers: [WANTS_LEAVE, STARTED], says: "new" });
  expect(anew.bodies[1]).toMatchObject({ start_new: true, jobs: [{ title: "Howe Farm", auto: true }] });

  const pressed = await start({ last: PAUSED, press: "checkpoint", answers: [WANTS_LEAVE] });
  expect([pressed.offered, pressed.routes]).toEqual([["Cancel", "Carry On"], ["job/checkpoint"]]);
});

test("with no project open a new job is named after the message, and brings its conversation along", async () => {
  const { bodies } = await start({ text: `${"🗺".repeat(70)}\nmore`, map: "", answers: [STARTED] });
  expect(bodies[0]).toEqual({
    jobs: [
      expect.objectContaining({
        title: "🗺".repeat(60),
        project: {},
        conversation: "c-1",
        history: [{ role: "user", content: "before" }],
      }),
    ],
  });
});
