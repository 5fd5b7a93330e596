import { expect, test } from "vitest";
import type { ProjectVersion } from "../types";
import { group, revertMarks } from "./versions";
import { timeText, whoWord } from "./words";

/** "2m9" is version 2, Merro's in job 9; "u" is the user, "h" a helper. */
const versions = (text: string): ProjectVersion[] =>
  text.split(" ").map((one) => {
    const [, n, who, job] = /(\d+)(\D)(\d*)/.exec(one)!;
    const by = new Map([
      ["u", "user"],
      ["h", "helper:1"],
    ]).get(who!);
    return { n: Number(n), ...(by && { who: { by } }), ...(job && { job: Number(job) }) };
  });

test.each([
  ["1u 2m9 3m9 4h9 5u9 6m9 7m9", "1 [2 3 4] 5 [6 7]"],
  ["1m8 2m9 3m9 4m 5m", "1 [2 3] 4 5"],
])("a run of one job's versions is one block: %s", (given, drawn) => {
  const items = group(versions(given)).map((item) =>
    "stop" in item ? item.stop.n : `[${item.stops.map(({ n }) => n).join(" ")}]`,
  );
  expect(items.join(" ")).toBe(drawn);
});

test("the first revert past a version set it aside, and a damaged range sets none aside", () => {
  const revert = (n: number, to: number, ...range: number[]) => ({ n, revert: { to, set_aside: range } as never });
  const { aside, back } = revertMarks([
    revert(5, 2, 3, 4),
    revert(9, 2, 3, 8),
    revert(10, 1, 8, 2),
    revert(11, 0, 20, 100_020),
  ]);
  expect([...aside]).toEqual([
    [3, 5],
    [4, 5],
    [5, 9],
    [6, 9],
    [7, 9],
    [8, 9],
  ]);
  expect(back.get(2)).toBe(5);
});

test("a card says who saved it, and when", () => {
  const saved = (person?: string) => whoWord({ n: 1, who: { by: "user", person } }, "ann");
  expect([saved(), saved("owner"), saved("ann"), saved("b".repeat(50))]).toEqual(["You", "You", "You", "b".repeat(40)]);
  expect([whoWord({ n: 1 }, ""), whoWord({ n: 1, who: { by: "helper:2" } }, "")]).toEqual(["Merro", "A helper"]);
  const now = new Date(2026, 4, 3, 15);
  expect(timeText("2026-05-03T09:05:00", now)).toMatch(/^Today, .*9:05/);
  expect(timeText("2026-05-02T09:05:00", now)).toMatch(/2026, .*9:05/);
  expect([timeText("soon"), timeText(undefined)]).toEqual(["", ""]);
});
