import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type Chance, chanceFrom } from "../../../bench/made/random";
import type { MapContext } from "../context";
import { madeUpStore } from "../made-up-store.fixture";
import { newState } from "../state";
import type { MapChange, MapLayer } from "../types";
import * as changes from "./changes";
import * as opening from "./opening";
import * as saving from "./saving";
import { storeChange } from "./storing";

const PATH = "a.deedmap";
const SEED = Number(process.env.SEED ?? 2026);
const ROUNDS = Number(process.env.ROUNDS ?? 100);
const CHANGES = 15;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pause = (ms: number) => new Promise((over) => setTimeout(over, ms));

/** Whatever is asked of it, it has. */
// biome-ignore lint/suspicious/noExplicitAny: stands for all that a map draws
const anything: any = new Proxy(() => {}, {
  get: (_, name) => (name === "then" || name === Symbol.toPrimitive ? undefined : anything),
  apply: () => anything,
});

/** An open map without its window. */
function mapWith(deps: object) {
  const st = newState();
  const els = { root: { ownerDocument: { hidden: false } }, mapTitle: {}, status: { dataset: {} } };
  const layerById = (id: string) => st.doc!.layers.find((layer) => layer.id === id);
  const map = new Proxy({ st, els, deps, layerById } as unknown as MapContext, {
    get: (parts, name) => (name in parts ? Reflect.get(parts, name) : anything),
  });
  Object.assign(map, { changes: changes.create(map), saving: saving.create(map), opening: opening.create(map) });
  return map;
}

type Store = ReturnType<typeof madeUpStore>;

/** Somebody with a poor line, who closes the page now and then and opens it again. */
function person({ deps }: Store, chance: Chance) {
  const told: string[] = [];
  let isPoor = true;
  let map: MapContext;
  let close = () => {};

  /** Some requests never arrive, some answers don't, some take their time, and browsers send a request again. */
  async function overLine<Answer>(send: () => Promise<Answer>, isSave: boolean): Promise<Answer> {
    const luck = isPoor ? chance.whole(10) : 9;
    await pause(chance.whole(300));
    if (luck === 0) throw new Error("No network.");
    const answer = await send();
    if (luck === 4 && isSave) return new Promise(() => {});
    await pause(luck === 1 ? 20_000 : chance.whole(300));
    if (luck === 2) return send();
    if (luck === 1 || luck === 3) throw new Error("No network.");
    return answer;
  }

  async function open(left: MapChange | null): Promise<void> {
    const closed = new Promise<never>((_, reject) => {
      close = () => reject(new Error("closed"));
    });
    closed.catch(() => {});
    let isOpen = true;
    closed.catch(() => void (isOpen = false));
    const never = new Promise<never>(() => {});
    /** What a page sent may still arrive after it closed, and it hears of no answer. */
    const whileOpen =
      <Args extends unknown[], Answer>(send: (...args: Args) => Promise<Answer>, isSave = false) =>
      async (...args: Args): Promise<Answer> => {
        if (!isOpen) return never;
        const answer = overLine(() => send(...args), isSave);
        return Promise.race([answer, never]).finally(() => (isOpen ? undefined : never));
      };
    const hooks = {
      api: whileOpen(deps.api, true),
      apiJSON: whileOpen(deps.apiJSON),
      toast: (text: string) => void (/changed/.test(text) && told.push(text)),
      onOvertaken: () => void told.push("a question"),
    };
    while (left) {
      const end = await storeChange(hooks, left).catch(() => null);
      if (end?.is === "overtaken") told.push("the closed page's change gave way");
      if (end && end.is !== "busy") left = null;
    }
    map = mapWith(hooks);
    map.st.shown = true;
    while (!(await map.opening.open(PATH)));
  }

  return {
    told,
    open: () => open(null),
    rename: (id: string, name: string) => map.changes.updateLayer(id, { name }),
    async reopen() {
      const left: MapChange | null = JSON.parse(JSON.stringify(map.saving.handOver()));
      close();
      await open(left);
    },
    async rest() {
      isPoor = false;
      while (map.st.unsaved) await pause(1000);
    },
  };
}

test(`two people on poor lines, who close their pages at any moment, lose nothing (seed ${SEED})`, async () => {
  for (let round = 0; round < ROUNDS; round++) {
    const chance = chanceFrom(SEED + round);
    const layers = ["a1", "a2", "b1", "b2"].map((id): MapLayer => ({ id, type: "lots", name: "0" }));
    const store = madeUpStore({ [PATH]: { title: "Howe", layers, view: { scale: 1 } } });
    const wanted = new Map(layers.map(({ id }) => [id, "0"]));
    const people = ["a", "b"].map((name) => ({ name, ...person(store, chance) }));

    const work = people.map(async ({ name, open, rename, reopen, rest }) => {
      await open();
      for (let change = 1; change <= CHANGES; change++) {
        const id = `${name}${1 + chance.whole(2)}`;
        wanted.set(id, `${change}`);
        expect(rename(id, `${change}`)).toBe(true);
        await pause(chance.whole(chance.oneIn(4) ? 8000 : 700));
        if (chance.oneIn(6)) await reopen();
      }
      await rest();
    });
    let isOver = false;
    const all = Promise.all(work).finally(() => void (isOver = true));
    while (!isOver) await vi.advanceTimersByTimeAsync(1000);
    await all;
    vi.clearAllTimers(); // nobody looks at these pages any more

    const stored = new Map(store.maps.get(PATH)!.doc.layers!.map(({ id, name }) => [id, name]));
    expect([round, stored, ...people.flatMap(({ told }) => told)]).toEqual([round, wanted]);
  }
});
