import { expect, test, vi } from "vitest";
import { createRecent, type RecentProject } from "./recent";

function recentWith(entries: unknown, inMerro = true) {
  let kept = entries;
  const settings = { get: () => kept, set: (_: string, value: unknown) => !!(kept = value), rows() {} };
  const apiJSON = vi.fn(async () => ({ projects: [{ map: "/here" }] }));
  const map = { doc: null };
  const storage = { computer: { apiJSON }, apiJSON };
  const edition = { MERRO_DESK: inMerro, DESK_CONNECT: true };
  // biome-ignore lint/suspicious/noExplicitAny: only what the list uses
  const recent = createRecent({ settings, edition, storage, map } as any);
  return { recent, apiJSON };
}

test("the last eight maps are listed once each, the newest first", () => {
  const { recent } = recentWith([{ map: 7 }, null, { map: "/jobs/a/a.deedmap", title: "A" }]);
  for (const name of "bcdefghib") recent.add(`/jobs/${name}/x.deedmap`);
  expect(
    recent
      .list()
      .map(({ title }) => title)
      .join(""),
  ).toBe("bihgfedc");
});

test("an entry from before there were places learns its place once", async () => {
  const { recent, apiJSON } = recentWith([{ map: "/here" }, { map: "/there" }]);
  const places = () => Promise.all(recent.list().map((entry: RecentProject) => recent.placeOf(entry)));
  expect(await places()).toEqual(["device", "merro"]);
  expect(await places()).toEqual(["device", "merro"]);
  expect(apiJSON).toHaveBeenCalledTimes(2);
});

test("a project of the same path in the other place has an entry of its own", () => {
  const { recent } = recentWith([{ map: "/a/x.deedmap", title: "A", place: "device" }]);
  recent.add("/a/x.deedmap");
  const places = () => recent.list().map(({ place }) => place);
  expect(places()).toEqual(["merro", "device"]);
  recent.remove("/a/x.deedmap");
  expect(places()).toEqual(["device"]);
});
