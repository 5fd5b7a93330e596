import { expect, test, vi } from "vitest";
import type { ConnectAnswer } from "../../base/types";
import type { Handle } from "../bridge/requests";
import type { HubClientInstance } from "./hub-client";
import { createLink } from "./link";

/** Each agent is up when the test says so. */
function office() {
  const waits = new Map<string, () => void>();
  const left = new Map<string, () => boolean>();
  const close = vi.fn();
  const hub = {
    connect: (agent: string, { hasLeft }: { hasLeft(): boolean }) => {
      left.set(agent, hasLeft);
      return new Promise((up) => waits.set(agent, () => up({ state: "ready", agent, name: agent })));
    },
    has: () => true,
    cancelAll() {},
    close,
  } as unknown as HubClientInstance;
  const routes = new Map<string, (asked: unknown) => Promise<ConnectAnswer>>();
  const handle = ((name: string, run: never) => void routes.set(name, run)) as unknown as Handle;
  const link = createLink({ handle, hub: () => hub, tell() {}, leaveBrowser: async () => {} });
  return { link, close, left, up: (agent: string) => waits.get(agent)!(), connect: routes.get("merro-connect")! };
}

test("the agent chosen last is the one in use, whichever is up last", async () => {
  const { link, close, left, up, connect } = office();
  const howe = connect("howe");
  link.endStreams(); // the page was loaded again
  expect(left.get("howe")!()).toBe(true);
  const lane = connect("lane");
  up("lane");
  expect(await lane).toMatchObject({ state: "ready", name: "lane" });
  up("howe");
  expect(await howe).toEqual({ state: "signed-out" });
  expect([link.agent(), close.mock.calls]).toEqual(["lane", [["howe"]]]);
});
