import type { AgentStatus, Refusal, ShellAnswer, ShellRequest } from "../../base/types";
import type { DeviceKey } from "./device-key";

/** The app's one way to the maker's Hub and its agents. It alone knows an address or holds a session. */
export interface HubClientInstance {
  has(agent: string): boolean;
  /** `say` hears each step on the way: asleep, starting, waiting. Once the owner has left, the agent is woken no more. */
  connect(
    agent: string | null,
    on: { say(state: string, words?: string): void; hasLeft?(): boolean },
  ): Promise<{ state: string; say?: string; agent?: string; name?: string; agents?: HubAgent[] }>;
  close(agent: string): void;
  status(agent: string): Promise<HubStatus>;
  /** The Hub keeps the stop while the agent sleeps, and never wakes it for that. */
  stop(agent: string, job: string, at: number): Promise<{ held?: boolean } & Refusal>;
  agents(): Promise<{ agents?: HubAgent[]; update?: boolean } & Refusal>;
  updateNeeded(): boolean;
  request(agent: string, request: ShellRequest, options?: { shell?: boolean }): Promise<ShellAnswer>;
  read(stream: string): Promise<{ text?: string; done?: boolean }>;
  cancel(stream: string): void;
  cancelAll(): void;
}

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
