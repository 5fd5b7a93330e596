import { expect, test } from "vitest";
import type { AgentStatus } from "../../../base/types";
import { causeOf, causeWords } from "./causes";

test.each<[AgentStatus, code: string, online: boolean, cause: string]>([
  [{ state: "asleep_needs_you" }, "asleep", true, "asleep"],
  [{ state: "waiting_turn" }, "", true, "waiting"],
  [{ state: "on" }, "", true, "silent"],
  [{ state: "constructor" }, "", true, "silent"],
  [{ error: "signed-out" }, "", true, "signed-out"],
  [{ error: "unreachable", hub: true }, "", true, "unknown"], // the Hub is away, not this device
  [{ error: "unreachable", hub: true }, "asleep", true, "asleep"],
  [{ error: "unreachable", hub: true }, "asleep", false, "offline"],
])("%j, a request failing with %j, online %s: %s", (status, code, online, cause) => {
  expect(causeOf(status, code, online)).toBe(cause);
});

test("the Hub's own words make the hint say more", () => {
  expect(causeWords("starting", { eta: "about a minute" }, true).hint).toBe("Merro is starting. About a minute left.");
  expect(causeWords("failed", { reason: "It Stopped answering." }, true).hint).toBe(
    "Merro's server stopped answering.",
  );
  expect([true, false].map((inApp) => causeWords("unknown", null, inApp).act)).toEqual(["Reconnect", "Try Again"]);
});
