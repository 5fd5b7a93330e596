import { afterEach, expect, test, vi } from "vitest";
import type { ConsoleHost } from "../types";
import { continueAfterReload } from "./after-reload";

interface Case {
  kept: Record<string, unknown>;
  /** The desktop app works with the agent. */
  withAgent?: boolean;
  server?: boolean;
  wakes?: boolean;
  done: string[];
  left?: object;
}

afterEach(() => vi.unstubAllGlobals());

const justNow = () => Date.now() - 60_000;

test.each<[string, Case]>([
  ["a project to send", { kept: { sendAfter: "a" }, withAgent: true, server: true, done: ["send a"] }],
  ["a project to open", { kept: { openAfter: "a" }, done: ["open a"] }],
  [
    "an agent that doesn't answer, woken",
    { kept: { sendAfter: "a" }, withAgent: true, wakes: true, done: ["wake", "reload"] },
  ],
  [
    "one that doesn't wake",
    { kept: {}, withAgent: true, done: ["wake", "leave", "reload"], left: { merroNote: "unreachable" } },
  ],
  [
    "one tried just before",
    {
      kept: { merroReopenAt: justNow() },
      withAgent: true,
      wakes: true,
      done: ["leave", "reload"],
      left: { merroNote: "unreachable" },
    },
  ],
  [
    "a kept note",
    {
      kept: { merroNote: "clock" },
      done: ["note clock", "This device's clock is wrong. Set it right, then try again."],
    },
  ],
  ["a note that has no line", { kept: { merroNote: "toString" }, done: ["note toString"] }],
])("%s", async (_, { kept, withAgent = false, server = false, wakes = false, done, left = {} }) => {
  const settings = new Map(Object.entries(kept));
  const did: string[] = [];
  const does = (what: string) => (given?: unknown) =>
    void did.push(typeof given === "string" ? `${what}${given}` : what);
  vi.stubGlobal("CorvaneDesktop", { merroLeave: async () => void did.push("leave") });
  const host = {
    edition: { MERRO_DESK: withAgent, DESK_CONNECT: true },
    settings: {
      get: (key: string, other: unknown) => settings.get(key) ?? other,
      set: (key: string, value: unknown) => settings.set(key, value),
    },
    storage: { init: async () => ({ server }) },
    openMap: does("open "),
    toast: does(""),
    reload: does("reload"),
  } as unknown as ConsoleHost;
  const merroWake = async () => {
    did.push("wake");
    return wakes;
  };
  continueAfterReload(host, {
    sending: { sendToMerro: does("send ") },
    signIn: { keepNote: does("note ") },
    connection: { merroWake },
  } as never);
  await new Promise((over) => setTimeout(over));
  expect(did).toEqual(done);
  settings.delete("merroReopenAt");
  const still = [...settings].filter(([, value]) => value);
  expect(Object.fromEntries(still)).toEqual(left);
});
