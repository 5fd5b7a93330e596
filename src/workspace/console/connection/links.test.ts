import { expect, test } from "vitest";
import { detailsOf, linksOf } from "./links";
import type { Look } from "./parts";

const NOW = Date.UTC(2026, 2, 1, 12);
const look = (found: Partial<Look>) => ({ at: NOW, reached: true, ok: true, held: false, ...found }) as Look;
const told = (found: Partial<Parameters<typeof linksOf>[0]>) =>
  linksOf({ look: look({}), status: null, isOnline: true, now: NOW, ...found }).map(
    ({ ok, text }) => `${ok === null ? "–" : ok ? "✓" : "✗"} ${text}`,
  );

test("each link is told by what was found, and nothing beyond it", () => {
  expect(told({})).toEqual([
    "✓ This device is online",
    "✓ Merro's server is answering",
    "✓ Merro is answering",
    "✓ The research service is taking Merro's requests",
  ]);
  expect(told({ look: look({ reached: false, ok: false }), isOnline: false })).toEqual([
    "✗ This device isn't online",
    "✗ Merro's server isn't answering",
    "– Merro: not known while its server doesn't answer",
    "– The research service: not known while Merro doesn't answer",
  ]);
  expect(told({ look: look({ ok: false, signedOut: true }) }).slice(1, 3)).toEqual([
    "✓ Merro's server is answering",
    "– Merro: not known until you sign in",
  ]);
  expect(told({ look: look({ ok: false, old: true }) }).slice(1, 3)).toEqual([
    "✓ Merro's server is answering",
    "✗ This copy of Corvane is older than its server. Reload to update.",
  ]);
  expect(told({ look: look({ ok: false, absent: true }) })).toContain("✗ Merro doesn't work on this server");
});

test("the agent's server is told in the Hub's words", () => {
  const server = (status: object) => told({ status: { at: NOW, ...status } })[1];
  expect(server({ state: "on" })).toBe("✓ Merro's server is on");
  expect(server({ error: "unreachable" })).toBe("– Merro's server is not known just now");
  expect(server({ state: "starting", eta: "a minute" })).toBe("✗ Merro's server is starting, a minute left");
  expect(server({ state: "failed", reason: "x".repeat(500) })).toBe(
    `✗ Merro's server didn't start (${"x".repeat(120)})`,
  );
});

test("the details for support name the copy, the agent and each link", () => {
  const links = linksOf({ look: null, status: null, isOnline: true, now: NOW }).slice(0, 2);
  expect(detailsOf("1.2.3", "Howe & Sons", links, NOW)).toBe(
    [
      "Corvane 1.2.3, Merro: Howe & Sons, 2026-03-01T12:00:00.000Z",
      "[ok] This device is online (looked at 2026-03-01T12:00:00.000Z)",
      "[x] Merro's server isn't answering",
    ].join("\n"),
  );
});
