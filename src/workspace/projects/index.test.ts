import { expect, test, vi } from "vitest";
import { Menus } from "../../frame";
import { createProjects } from ".";

const MAP = "/outbox/deedmaps/howe/howe.deedmap";

function projects({
  opens = true,
  meta = {} as object | null,
  place = "device",
  list = async () => ({}) as object,
} = {}) {
  const told: string[] = [];
  const recent = { list: () => [{ map: MAP, title: "Howe", place }], remove: vi.fn(), placeOf: async () => place };
  const apiJSON = vi.fn((path: string) => {
    if (path === "projects") return list();
    return meta instanceof Error ? Promise.reject(meta) : Promise.resolve(meta);
  });
  const open = vi.fn(async () => opens);
  const needs = {
    recent,
    edition: {},
    storage: { apiJSON, server: {} },
    map: { open, path: "other" },
    commands: Menus.createCommands(),
    menus: {},
    toast: (text: string) => void told.push(text),
  };
  const made = createProjects(needs as unknown as Parameters<typeof createProjects>[0], () => {
    throw new Error("nothing of it is asked for");
  });
  return { ...made, told, open, recent, apiJSON };
}

const failure = (members: object) => Object.assign(new Error("No answer"), members);

test.each([
  ["gone from the server", failure({ status: 404 }), 1],
  ["on a server that can't be reached", failure({ offline: true }), 0],
  ["on a server that is busy", failure({ status: 503 }), 0],
  ["there, but damaged", {}, 0],
])("a project %s", async (_, meta, removed) => {
  const { openMap, recent, told } = projects({ opens: false, meta });
  await openMap(MAP);
  expect(recent.remove).toHaveBeenCalledTimes(removed);
  expect(told).toEqual(
    removed ? ["That project isn't on this Corvane server any more (replaced, or its folder moved)."] : [],
  );
});

test("a recent project with the agent isn't looked for here; this place's own of the same path opens", async () => {
  const { openMap, recentItems, open, told } = projects({ place: "merro" });
  await openMap(MAP);
  expect(open).toHaveBeenCalledOnce();
  await recentItems()[0]!.run?.();
  expect(open).toHaveBeenCalledOnce();
  expect(told).toEqual(['"Howe" is with Merro, not on this device. Sign in to open it.']);
});

test("the Project menu shows the 12 newest, tells jobs of one title apart, and keeps its list when a later one fails", async () => {
  vi.useFakeTimers({ now: 1e6 });
  const project = (n: number) => ({
    map: `/p/job-${n}/a.deedmap`,
    title: n === 1 || n === 13 ? "Howe" : `Job ${n}`,
    modified: n,
  });
  let list = async (): Promise<object> => ({ projects: Array.from({ length: 13 }, (_, n) => project(n + 1)) });
  const { items, apiJSON } = projects({ list: () => list() });
  const labels = () => items().flatMap(({ heading, label }) => heading ?? label ?? []);
  expect(labels()).toEqual(["Loading the projects…"]);
  await vi.advanceTimersByTimeAsync(1);
  const shown = labels();
  expect([shown.length, shown[0], shown[1], shown[12]]).toEqual([13, "Open a project", "Howe (job-13)", "Job 2"]);
  expect(apiJSON).toHaveBeenCalledTimes(1);

  list = () => Promise.reject(new Error("offline"));
  await vi.advanceTimersByTimeAsync(4000);
  items();
  await vi.advanceTimersByTimeAsync(1);
  expect([labels(), apiJSON.mock.calls.length]).toEqual([shown, 2]);
  vi.useRealTimers();
});
