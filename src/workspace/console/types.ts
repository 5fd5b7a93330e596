/** What the workspace asks of the agent's console. Null where there is none. */
export interface Console {
  /** The open project was read again. */
  progressTick(): void;
}
