import { expect, test } from "vitest";
import { afterCheck, type CheckMoment, type CheckOutcome } from "./checks";

const DAY = 86_400_000;

test.each<[tell: string | null, missed: number, outcome: CheckOutcome, before: number, moment: Partial<CheckMoment>]>([
  ["unchecked", 4, "failed", 3, {}],
  ["unchecked", 4, "refused", 3, {}],
  ["unchecked", 5, "failed", 4, { told: "unchecked" }],
  ["unchecked", 4, "failed", 3, { now: -1 }], // the clock was set back
  [null, 3, "failed", 2, { now: 99 * DAY }],
  [null, 4, "failed", 3, { now: 2 * DAY }],
  [null, 4, "failed", 3, { told: "available" }],
  [null, 4, "failed", 3, { isReady: true }],
  ["current", 0, "good", 9, { told: "unchecked" }],
  [null, 0, "good", 2, { told: "available" }],
])("the page hears %s after %i missed checks: %s", (tell, missed, outcome, before, moment) => {
  const now = moment.now ?? 3 * DAY;
  const record = { lastOk: outcome === "good" ? now : 0, missed };
  const after = afterCheck({ lastOk: 0, missed: before }, outcome, { told: null, ...moment, now });
  expect(after).toEqual({ record, tell });
});
