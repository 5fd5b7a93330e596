import type { AgentStatus, Refusal } from "../../base/types";
import type { DeviceKey } from "./device-key";

export interface HubAgent {
  id: string;
  name: string;
  state: string;
}

export interface HubStatus extends Refusal {
  hub?: boolean;
  agent?: Pick<AgentStatus, "state" | "reason" | "since" | "eta" | "asOf" | "idleSince" | "idleStopAfter">;
  me?: { name?: string };
  /** `expires` is in milliseconds. */
  session?: { open?: boolean; expires?: number };
}

export interface HubDeps {
  hubUrl: string;
  device: DeviceKey;
  fetch(address: string, init?: RequestInit): Promise<Response>;
  agentOk(address: string, agent?: string): boolean;
  /** This copy's version. */
  app: string;
}
