import type { Session } from "electron";
import type { Copy } from "../shell/copy";
import { tried } from "../tried";
import type { Platform } from "../types";
import { HubClient } from "./hub-client";

/** A test's Hub and agents stand on this machine, and only a copy run from its sources speaks with them. */
const isTest = (address: string, { DEV }: Copy): boolean => {
  if (!DEV) return false;
  const { protocol, hostname } = new URL(address);
  return protocol === "http:" && hostname === "127.0.0.1";
};

export const agentOk = (copy: Copy, address: string, agent?: string): boolean =>
  HubClient.agentUrlOk(address, agent) || isTest(address, copy);

/** The network session through which the Hub and the agents are reached, and nobody else. It is kept in memory only. */
export function hubSession(
  { session }: Pick<Platform, "session">,
  copy: Copy,
  hubUrl: string,
  partition = "corvane-hub",
): Session {
  const made = session.fromPartition(partition, { cache: false });
  const hub = new URL(hubUrl).origin;
  const isOurs = (url: string) => new URL(url).origin === hub || agentOk(copy, url);
  made.webRequest.onBeforeRequest(({ url }, answer) => answer({ cancel: !tried(() => isOurs(url)) }));
  made.setPermissionRequestHandler((_, __, answer) => answer(false));
  made.setPermissionCheckHandler(() => false);
  return made;
}
