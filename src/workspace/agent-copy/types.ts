/** The record of the copy of the agent's project that this device keeps, to be viewed while the agent can't be reached. */
export interface AgentProjectCopy {
  /** The copy's map, in this device's own store. */
  map: string;
  title: string;
  /** When it was written, in milliseconds since 1970. */
  at: number;
  /** The agent that it came from, by name and id; empty where the app didn't say. */
  agent: string;
  agentId: string;
  /** The map's path on the agent's server. */
  from: string;
}
