import type { HubClientInstance, HubDeps } from "./types";

/** To come: until it stands, the app works without an agent. */
export const HubClient = {
  create: (_: HubDeps): HubClientInstance | null => null,
  /** Only an agent's own address, over https. */
  agentUrlOk: (_address: string, _agent?: string): boolean => false,
};
