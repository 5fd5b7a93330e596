import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { chanceFrom } from "../../../bench/made/random";
import { ApiError } from "../../store/types";
import { deeds } from "../../workspace/deeds.fixture";
import { openChain } from "../open-chain.fixture";
import { createEditor } from ".";

const SEED = Number(process.env.SEED ?? 2026);
const ROUNDS = Number(process.env.ROUNDS ?? 30);
const PRESSES = 25;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pause = (ms: number) => new Promise((over) => setTimeout(over, ms));

/**
 * Somebody who changes deeds and presses Undo over a line that loses requests and answers, delays them, and never ends
 * some. Nothing is made twice, what was said to be saved is, and whatever hangs, they can go on.
 */
async function work(seed: number) {
  const chance = chanceFrom(seed);
  const chain = openChain(deeds({ "D1 1950": [], "D2 1960": [], "D3 1970": [] }));
  const { api, reload } = chain.deps;
  let isPoor = true;

  async function overLine<Answer>(send: () => Promise<Answer>): Promise<Answer> {
    const luck = isPoor ? chance.whole(9) : 8;
    const lost = () => new ApiError("No answer.", { offline: true, merroCode: "" });
    await pause(chance.whole(300));
    if (luck === 0) throw lost();
    if (luck === 1)
      void pause(chance.whole(60_000))
        .then(send)
        .catch(() => {}); // it arrives when nobody waits any more
    else {
      const answer = await send();
      if (luck === 2) throw lost();
      if (luck === 3) await pause(20_000);
      if (luck !== 4) return answer;
    }
    await pause(30_000);
    throw lost();
  }
  chain.deps.api = (route, options) => overLine(() => api(route, options));
  chain.deps.reload = () => overLine(reload).catch(() => {});

  const editor = createEditor(chain.deps);
  let tried = 1;
  let saved = 1;
  const pressedFor: string[] = [];
  const going: Promise<unknown>[] = [];
  for (let press = 1; press <= PRESSES; press++) {
    if (chance.oneIn(3) && editor.undoLabel && !editor.busy) {
      for (let times = 1 + chance.whole(3); times > 0 && editor.undoLabel; times--) {
        pressedFor.push(`Undid: ${editor.undoLabel}`);
        going.push(editor.undo());
      }
    } else if (!editor.busy) {
      const fields = { event: `D${1 + chance.whole(3)}`, notes: `${press}` };
      tried++;
      going.push(editor.run("amend", fields, { label: `${press}` }).then((made) => made && saved++));
    }
    await pause(chance.whole(chance.oneIn(4) ? 60_000 : 2000));
  }
  await Promise.all(going);
  isPoor = false;
  await pause(90_000);
  const goesOn = !!(await editor.run("amend", { event: "D1", notes: "the last" }));
  const log = chain.stored().revisions!.map(({ summary }) => summary!);
  const undone = chain.toasts.filter((text) => text.startsWith("Undid: "));
  return { goesOn, log, tried, saved, pressedFor, undone };
}

test(`on a poor line each change to the chain is made once, and Undo takes what it was pressed for (seed ${SEED})`, async () => {
  for (let round = 0; round < ROUNDS; round++) {
    const ends: Awaited<ReturnType<typeof work>>[] = [];
    const working = work(SEED + round).then((end) => ends.push(end));
    while (!ends.length) await vi.advanceTimersByTimeAsync(500);
    await working;
    const { goesOn, log, tried, saved, pressedFor, undone } = ends[0]!;
    expect([round, goesOn]).toEqual([round, true]);
    const [changes, steps] = ["Amended", "Undid"].map((word) => log.filter((text) => text.startsWith(word)));
    expect(changes!.length).toBeGreaterThanOrEqual(saved);
    expect(changes!.length).toBeLessThanOrEqual(tried);
    expect(new Set(steps).size).toBe(steps!.length);
    expect(steps).toEqual(expect.arrayContaining(undone));
    expect(pressedFor).toEqual(expect.arrayContaining(steps!));
  }
});
