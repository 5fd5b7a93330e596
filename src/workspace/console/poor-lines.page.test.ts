import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { nextTurn } from "../../base";
import { ServerApi } from "../../store";
import { madeUpConsole } from "./made-up-console.fixture";
import { type Line, lastOf, merrosServer } from "./merros-server.fixture";

// Merro's work costs money, and lines break, hang and fall silent. Whatever gets lost on the way: nothing runs twice, nothing
// runs on that was stopped, nothing is waited for for ever, and the owner's words stand in the chat or in the box.

const MINUTE = 60_000;

const listeners: [EventTarget, string, EventListener][] = [];
const timers: number[] = [];

/** Frames stay the browser's own: hours of them would be drawn. */
const CLOCK = ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "Date", "performance"] as const;
beforeEach(() => void vi.useFakeTimers({ toFake: [...CLOCK] }));
afterEach(() => {
  closePage();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** A server whose lines are like this, and the first page on it. */
function open(lineOf: (route: string) => Line, delay = () => 10, isEndless = (_: string) => false) {
  const server = merrosServer(lineOf, delay, isEndless);
  vi.stubGlobal("fetch", (path: string, init: RequestInit) => server.answer(path, init));
  for (const target of [window, document]) {
    const add = target.addEventListener.bind(target);
    vi.spyOn(target, "addEventListener").mockImplementation((name: string, hear: unknown, options: unknown) => {
      listeners.push([target, name, hear as EventListener]);
      add(name, hear as EventListener, options as AddEventListenerOptions);
    });
  }
  for (const name of ["setTimeout", "setInterval"] as const) {
    const set = window[name].bind(window);
    vi.spyOn(window, name).mockImplementation(((run: TimerHandler, ms?: number) => {
      const timer = set(run, ms);
      timers.push(timer);
      return timer;
    }) as typeof setTimeout);
  }
  vi.spyOn(navigator.locks, "request").mockImplementation(lock as LockManager["request"]);
  return { server, page: openPage() };
}

/** The names of the locks that the page has: they go with it, as a browser's do. */
let locked = new Set<string>();

async function lock(name: string, _: object, hold: LockGrantedCallback<void>): Promise<void> {
  const mine = locked;
  const isFree = !mine.has(name);
  mine.add(name);
  await hold(isFree ? { name, mode: "exclusive" } : null);
  if (isFree) mine.delete(name);
}

const openPage = () => madeUpConsole({}, { MERRO: true }, ServerApi.api);
type Page = ReturnType<typeof openPage>;

function closePage(): void {
  dispatchEvent(new Event("pagehide"));
  for (const [target, name, hear] of listeners.splice(0)) target.removeEventListener(name, hear);
  for (const timer of timers.splice(0)) clearTimeout(timer);
  locked = new Set();
}

async function pass(ms: number, isOver = () => false): Promise<void> {
  for (let passed = 0; passed < ms && !isOver(); passed += 1000) {
    await vi.advanceTimersByTimeAsync(1000);
    for (let turn = 0; turn < 3; turn++) await nextTurn(); // answers are read in real time
  }
}

/** To the job that works, or as a question. */
function send({ parts, chat }: Page, text: string): void {
  const { asking, jobLine } = parts;
  const job = asking.liveJob();
  chat.input.value = chat.input.value.split("\n").slice(1).join("\n"); // what else was given back waits its turn
  void (job ? jobLine.answerJob(job, text, []) : asking.askMerro(text));
}

const wordsOn = ({ chat, toasts }: Page): string => [chat.log.textContent, chat.input.value, ...toasts].join("\n");

const KINDS = [
  ...["POST chat", "GET chat/turn", "POST chat/stop", "POST jobs", "GET jobs", "GET job", "POST job/reply"],
  ...["POST job/stop", "POST job/auto", "GET health", "GET chat/task", "GET jobs/settings"],
];

test.each(KINDS)("%s may stay unanswered for a minute, or for good", async (kind) => {
  for (const [line, forMs] of [["swallowed", MINUTE] as const, ["unanswered", Number.POSITIVE_INFINITY] as const]) {
    localStorage.clear();
    const goodFrom = Date.now() + forMs;
    const { server, page } = open((route) => (route === kind && Date.now() < goodFrom ? line : "good"));
    const { asking, auto, jobLine } = page.parts;
    await pass(1000);
    send(page, "Who owns lot 7?");
    await pass(4 * MINUTE, () => !asking.live);
    expect(asking.live).toBeNull();
    auto.setAuto(true);
    send(page, "Research lot 8");
    await pass(20_000);
    if (asking.liveJob()) send(page, "The north one");
    await pass(2 * MINUTE, () => !jobLine.isAnswering());
    asking.stopLive();
    await pass(4 * MINUTE, () => !asking.live);

    const runs = [...server.runs.values()];
    const isTold = /can't reach|doesn't answer|didn't reach|isn't known/.test(wordsOn(page));
    expect(asking.live === null || isTold).toBe(true);
    expect(runs.map(({ says }) => says)).toEqual([...new Set(runs.map(({ says }) => says))]);
    expect(runs.filter(({ isRunning }) => isRunning)).toEqual([]);
    closePage();
    vi.restoreAllMocks();
  }
});

/** Numbers from a seed, the same each time. */
function chances(seed: number) {
  let state = seed;
  return () => {
    state = (Math.imul(state ^ (state >>> 15), 0x2c1b3c6d) + 0x9e3779b9) | 0;
    return ((state ^ (state >>> 13)) >>> 0) / 2 ** 32;
  };
}

const POOR = ["cut before", "cut after", "swallowed", "unanswered", "gateway"] as const;
const BREAKS_MS = [500, 2000, 8000, 30_000, 90_000] as const;

test.each([1, 2, 3, 4, 5, 6])(
  "on poor lines an owner asks, answers, stops and closes pages as they like (%i)",
  async (seed) => {
    localStorage.clear();
    const chance = chances(seed);
    const oneOf = <T>(all: readonly T[]): T => all[Math.floor(chance() * all.length)]!;
    let isPoor = true;
    const sent = new Set<string>();
    const stopped = new Set<string>();
    /** Told to a job and stopped with it, words are given back all the same: nobody knows yet whether they came. */
    const mayBeTwice = new Set<string>();
    const first = open(
      () => (isPoor && chance() < 0.35 ? oneOf(POOR) : "good"),
      () => (isPoor ? chance() ** 4 * 20_000 : 10),
      (text) => stopped.has(text), // it costs until it hears of that
    );
    let { page } = first;
    await pass(2000);
    for (let step = 0; step < 8; step++) {
      const { asking, auto, jobLine } = page.parts;
      const [givenBack] = page.chat.input.value.split("\n");
      const isFree = !asking.live || (asking.liveJob() && !jobLine.isAnswering());
      if (asking.live && chance() < 0.3) {
        const { msg, question } = asking.live;
        const begunBy = first.server.runs.get(msg.job?.id ?? "")?.says ?? question!.text;
        const texts = [...sent];
        for (const text of texts.slice(texts.indexOf(begunBy))) {
          stopped.add(text);
          mayBeTwice.add(text);
        }
        asking.stopLive();
      } else if (isFree && chance() < 0.7) {
        const text = givenBack || `Question ${step}`;
        if (!asking.live) auto.setAuto(chance() < 0.5);
        sent.delete(text);
        sent.add(text); // the newest stands last
        stopped.delete(text);
        send(page, text);
      } else if (chance() < 0.2) {
        const typed = page.chat.input.value;
        closePage();
        page = openPage();
        page.chat.input.value = typed; // as a tab keeps it
      }
      await pass(oneOf(BREAKS_MS));
    }
    isPoor = false;
    await pass(15 * MINUTE);

    const runs = [...first.server.runs.values()];
    const told = runs.flatMap((run) => run.told);
    const twice = (texts: string[]) => texts.filter((text, place) => texts.indexOf(text) < place);
    expect({
      ranTwice: twice(runs.map(({ says }) => says)),
      toldTwice: twice(told).filter((text) => !mayBeTwice.has(text)),
      runsOn: runs.filter(({ isRunning }) => isRunning).map(lastOf),
      waits: page.parts.asking.live,
      lost: [...sent].filter((text) => !wordsOn(page).includes(text) && !told.includes(text)),
    }).toEqual({ ranTwice: [], toldTwice: [], runsOn: [], waits: null, lost: [] });
  },
);
